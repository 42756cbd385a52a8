import { Data } from '../../data/data';
import { tell } from '../../shared/news';
import { cancelUpdatesToDispatch } from '../messages/render_updates';
import type { ConversationModel } from './conversation';
import { updateLastMessage } from './last_message';

export async function removeMessage(convo: ConversationModel, messageId: string): Promise<void> {
  await Data.removeMessage(messageId);
  updateLastMessage(convo);
  tellOfRemovedMessages(convo.id, [messageId]);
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
