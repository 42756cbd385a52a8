/*
 * Deletes messages from the database and then brings up to date what depends on them: the screens
 * hear of it first, then the conversation's last message and unread count are worked out again.
 * Deleting by id and deleting by age share these steps. The deletion comes first because the later
 * steps have to see what is left.
 */
import { Data } from '../../data/data';
import { type MessagesGone, tell } from '../../shared/events';
import { log } from '../../util/logger';
import { cancelUpdatesToDispatch } from '../messages/render_updates';
import type { ConversationModel } from './conversation';
import { updateLastMessageNow } from './last_message';
import { ConvoHub } from './registry';
import { refreshInMemoryDetails } from './unread_details';

export const removeMessage = (convo: ConversationModel, messageId: string) =>
  removeMessages(convo, [messageId]);

export async function removeMessages(
  convo: ConversationModel,
  messageIds: string[],
): Promise<void> {
  if (messageIds.length === 0) return;
  await Data.removeMessages(messageIds);
  tellOfGoneMessages({ conversationId: convo.id, messageIds });
  await updateLastMessageNow(convo);
  await refreshInMemoryDetails(convo);
}

/** Deletes old messages here, after another device of ours or an admin has deleted them. */
export async function removeMessagesSentBefore(
  conversationId: string,
  deleteBeforeSeconds: number,
  keepsUnsent = false,
): Promise<void> {
  const messageIds = await Data.removeAllMessagesInConversationSentBefore({
    deleteBeforeSeconds,
    conversationId,
    keepsUnsent,
  });
  log.info(`removeAllMessagesInConversationSentBefore: ${messageIds.length} messages`);
  tellOfGoneMessages({ conversationId, messageIds });
  const convo = ConvoHub.use().get(conversationId);
  // Without a loaded conversation there is nothing in memory to refresh, and the deletion and the
  // report are already done.
  if (!convo) return;
  await updateLastMessageNow(convo);
  await refreshInMemoryDetails(convo);
}

/**
 * Reports deleted messages to the screens. Call it after the database has removed the messages or their
 * content.
 */
export function tellOfGoneMessages(gone: MessagesGone): void {
  // Only an empty list stops here. If `messageIds` is absent, the comparison is false and the
  // report goes out.
  if (gone.messageIds?.length === 0) return;
  if (!gone.areMarked) cancelUpdatesToDispatch(gone);
  tell('messagesGone', gone);
}
