import type { ConversationModel } from '../../conversations/conversation';
import { removeMessage } from '../../conversations/remove_message';
import type { MessageModel } from '../message';
import { type DeletionMark, markAsDeleted } from './mark_as_deleted';

/** Here alone. What nobody wrote leaves no mark behind. */
export async function deleteOrMarkAsDeletedMessages({
  conversation,
  messages,
  deletionType,
  actionContextIsUI,
}: {
  conversation: ConversationModel;
  messages: MessageModel[];
  deletionType: DeletionMark | 'complete';
  /** the user asks for it on this device */
  actionContextIsUI: boolean;
}): Promise<void> {
  for (const message of messages) {
    const isMarkRemoved = actionContextIsUI && message.isMarkedAsDeleted();
    if (deletionType === 'complete' || message.isControlMessage() || isMarkRemoved) {
      await removeMessage(conversation, message.id);
    } else {
      await markAsDeleted(message, deletionType, { shouldMarkAsRead: actionContextIsUI });
    }
  }
}
