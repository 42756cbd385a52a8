import { Data } from '../../data/data';
import { tell } from '../../shared/news';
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
  tellOfRemovedMessages(convo.id, messageIds);
}

/** Once the database has let go of them. */
export function tellOfRemovedMessages(conversationId: string, messageIds: string[]): void {
  if (messageIds.length === 0) return;
  cancelUpdatesToDispatch(messageIds);
  tell(
    'messagesDeleted',
    messageIds.map(messageId => ({ conversationId, messageId })),
  );
}
