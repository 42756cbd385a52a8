/*
 * Looks up the message that is reacted to and puts the sending of the reaction into the
 * conversation's job queue.
 */
import { Data } from '../../data/data';
import { log } from '../../util/logger';
import type { ReactionRecord } from '../sending/content/visible_messages';
import { sendMessageJob } from '../sending/send_from_conversation';
import type { ConversationModel } from './conversation';

/** After the messages that wait. A message that is gone gets none. */
export async function sendReaction(
  convo: ConversationModel,
  sourceId: string,
  reaction: ReactionRecord,
): Promise<void> {
  const message = await Data.getMessageById(sourceId);
  if (!message) return;
  // The job is not awaited: the caller continues once it is queued, and a failure is only logged.
  convo
    .queueJob(() => sendMessageJob(convo, message, reaction))
    .catch(error => log.warn('a reaction takes too long, others go first', error));
}
