import { Data } from '../../data/data';
import { tell } from '../../shared/news';
import { ConvoHub } from './registry';

/** The conversation itself stays. */
export async function deleteAllMessagesByConvoIdNoConfirmation(convoId: string): Promise<void> {
  const convo = ConvoHub.use().getOrThrow(convoId);
  await Data.removeAllMessagesInConversation(convoId);
  convo.setLastMessage(null);
  convo.setLastMessageStatus(undefined);
  convo.setLastMessageInteraction(null);
  await convo.commit();
  tell('messagesCleared', convoId);
}
