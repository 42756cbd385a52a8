import type { ConversationModel } from '../../conversations/conversation';
import { updateLastMessage } from '../../conversations/last_message';
import { followUp } from '../follow_up';

/** Messages that wait for their turn, or are being stored. */
const counts = new WeakMap<ConversationModel, number>();

/**
 * Stores a message in its conversation's turn, without waiting for that: what is queued before it may
 * itself wait for the poll. The conversation is saved once for all that come together.
 */
export function queueStoring(convo: ConversationModel, store: () => Promise<unknown>): void {
  counts.set(convo, (counts.get(convo) ?? 0) + 1);
  const storing = convo.queueJob(store).finally(async () => {
    const left = (counts.get(convo) ?? 1) - 1;
    counts.set(convo, left);
    if (left > 0) return;
    updateLastMessage(convo);
    await convo.commit();
  });
  followUp(storing);
}
