/**
 * A community server may take what we post while its answer gets lost. Then the message stands here as
 * failed, or under the id of a second attempt, until a poll brings it.
 */
import { PellamService } from '../../../../protos';
import { Data } from '../../../data/data';
import { log } from '../../../util/logger';
import { longOrNumberToNumber } from '../../../util/long_or_number_to_number';
import type { ConversationModel } from '../../conversations/conversation';
import { MessageSentHandler } from '../../sending/sent_handler';
import { TolvanDecodedEnvelope } from '../envelopes';
import type { Arrival } from './arrival';

/** Among so many, the newest of the conversation. */
const LOOKED_THROUGH = 100;

/** Gives the arrivals that are no such posts. */
export async function completeUnansweredPosts(
  convo: ConversationModel,
  arrivals: Arrival[],
): Promise<Arrival[]> {
  const isOurs = ({ model, envelope }: Arrival) =>
    model.isOutgoing() && envelope instanceof TolvanDecodedEnvelope;
  if (!arrivals.some(isOurs)) return arrivals;
  const what = { conversationId: convo.id, limit: LOOKED_THROUGH, skipTimerInit: true };
  const newest = await Data.getLastMessagesByConversation(what);
  const others: Arrival[] = [];
  for (const arrival of arrivals) {
    const { envelope } = arrival;
    const signedAt = isOurs(arrival) && readSignedTime(envelope.contentDecrypted);
    const sent = signedAt && newest.find(message => message.getSignedAt() === signedAt);
    if (sent && envelope instanceof TolvanDecodedEnvelope) {
      log.info(`${sent.idForLogging()} has reached its community`);
      const { serverId, sentAtMs: serverTimestamp } = envelope;
      await MessageSentHandler.handlePublicMessageSentSuccess(sent.id, {
        serverId,
        serverTimestamp,
      });
    } else {
      others.push(arrival);
    }
  }
  return others;
}

function readSignedTime(content: Uint8Array): number {
  return longOrNumberToNumber(PellamService.Content.decode(content).sigTimestamp ?? 0);
}
