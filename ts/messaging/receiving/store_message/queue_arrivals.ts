/**
 * Each conversation stores its messages in its own queue, in the order of their arrival. Messages that arrive
 * together are stored in one go, because there may be thousands after a long absence.
 */
import { Data } from '../../../data/data';
import { sleepFor } from '../../../util/promise';
import type { ConversationModel } from '../../conversations/conversation';
import { updateLastMessage } from '../../conversations/last_message';
import { ConvoHub } from '../../conversations/registry';
import { trackReceiving } from '../receiving_work';
import type { Arrival } from './arrival';
import { handleMessageJob } from './handle_message_job';
import { noteSettled, noteUnstored } from './unstored';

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
    // Wait a moment, so that other messages of the same poll are added to `arrivals`.
    await sleepFor(0);
    waiting.delete(convo);
    if (!wasRemoved(convo)) await handleMessageJob(convo, arrivals);
    if (wasRemoved(convo)) {
      await Data.removeMessagesByIds(arrivals.map(({ model }) => model.id));
      for (const { envelope } of arrivals) noteSettled(envelope);
      return;
    }
    updateLastMessage(convo);
    await convo.commit();
  };
  trackReceiving(convo.queueJob(job));
}

/**
 * Returns true if the conversation was deleted in the meantime, even if there is a new one with the same id.
 */
const wasRemoved = (convo: ConversationModel) => ConvoHub.use().get(convo.id) !== convo;
