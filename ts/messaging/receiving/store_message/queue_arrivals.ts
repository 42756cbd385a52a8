/**
 * Each conversation stores its messages in its own queue, in the order of their arrival. Messages that arrive
 * together are stored together, since thousands may be waiting after a long absence.
 */
import { sleepFor } from '../../../util/promise';
import type { ConversationModel } from '../../conversations/conversation';
import { updateLastMessage } from '../../conversations/last_message';
import { trackReceiving } from '../receiving_work';
import type { Arrival } from './arrival';
import { handleMessageJob } from './handle_message_job';
import { noteUnstored } from './unstored';

const waiting = new WeakMap<ConversationModel, Arrival[]>();

/**
 * Queues a message for storing. Does not wait until it is stored, since an earlier job in the queue may
 * itself be waiting for the poll to end.
 */
export function queueArrival(convo: ConversationModel, arrival: Arrival): void {
  noteUnstored(arrival.envelope);
  const others = waiting.get(convo);
  if (others) {
    others.push(arrival);
    return;
  }
  const arrivals = [arrival];
  waiting.set(convo, arrivals);
  const job = async () => {
    // meanwhile, other messages of the same poll are added to `arrivals`
    await sleepFor(0);
    waiting.delete(convo);
    await handleMessageJob(convo, arrivals);
    updateLastMessage(convo);
    await convo.commit();
  };
  trackReceiving(convo.queueJob(job));
}
