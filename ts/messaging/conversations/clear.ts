import { Data } from '../../data/data';
import { noteClearing } from './cleared_times';
import { ConvoHub } from './registry';
import { tellOfGoneMessages } from './remove_message';

/**
 * Clears a conversation at the user's request. Messages that are still in the network are not stored again.
 */
export async function clearConversation(convoId: string): Promise<void> {
  await noteClearing(convoId);
  await deleteAllMessagesByConvoIdNoConfirmation(convoId);
}

/** Deletes all messages, but not the conversation. */
export async function deleteAllMessagesByConvoIdNoConfirmation(convoId: string): Promise<void> {
  const convo = ConvoHub.use().getOrThrow(convoId);
  await Data.removeAllMessagesInConversation(convoId);
  convo.setLastMessage(null);
  convo.setLastMessageStatus(undefined);
  convo.setLastMessageInteraction(null);
  await convo.commit();
  tellOfGoneMessages({ conversationId: convoId });
}
