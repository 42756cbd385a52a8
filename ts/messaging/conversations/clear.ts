import { Data } from '../../data/data';
import { tell } from '../../shared/events';
import { noteClearing } from './cleared_times';
import { ConvoHub } from './registry';
import { tellOfGoneMessages } from './remove_message';

/**
 * Deletes all messages of a conversation at the user's request. If they are fetched from the network again,
 * they are not stored.
 */
export async function clearConversation(convoId: string): Promise<void> {
  await noteClearing(convoId);
  await deleteAllMessagesByConvoIdNoConfirmation(convoId);
  tell('chatCleared', convoId);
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
