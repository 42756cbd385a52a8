import { Data } from '../../data/data';
import { type MessagesGone, tell } from '../../shared/news';
import { cancelUpdatesToDispatch } from '../messages/render_updates';
import type { ConversationModel } from './conversation';
import { updateLastMessage } from './last_message';

export const removeMessage = (convo: ConversationModel, messageId: string) =>
  removeMessages(convo, [messageId]);

export async function removeMessages(
  convo: ConversationModel,
  messageIds: string[],
): Promise<void> {
  if (messageIds.length === 0) return;
  await Data.removeMessages(messageIds);
  updateLastMessage(convo);
  tellOfGoneMessages({ conversationId: convo.id, messageIds });
}

/** Call it after the database has removed the messages or their words. */
export function tellOfGoneMessages(gone: MessagesGone): void {
  if (gone.messageIds?.length === 0) return;
  if (!gone.areMarked) cancelUpdatesToDispatch(gone);
  tell('messagesGone', gone);
}
