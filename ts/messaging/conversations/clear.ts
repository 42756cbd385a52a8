import { Data } from '../../data/data';
import { noteClearing } from './cleared_times';
import { ConvoHub } from './registry';
import { tellOfGoneMessages } from './remove_message';

/** For the user's own wish: messages that the network still has stay away, too. */
export async function clearConversation(convoId: string): Promise<void> {
  await noteClearing(convoId);
  await deleteAllMessagesByConvoIdNoConfirmation(convoId);
}

/** The conversation itself stays. */
export async function deleteAllMessagesByConvoIdNoConfirmation(convoId: string): Promise<void> {
  const convo = ConvoHub.use().getOrThrow(convoId);
  await Data.removeAllMessagesInConversation(convoId);
  convo.setLastMessage(null);
  convo.setLastMessageStatus(undefined);
  convo.setLastMessageInteraction(null);
  await convo.commit();
  tellOfGoneMessages({ conversationId: convoId });
}
