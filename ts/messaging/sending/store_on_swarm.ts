import { UserUtils } from '../../identity/user';
import { networkTimings } from '../../network/network_timings';
import { askSwarm } from '../../network/storage/ask_swarm';
import { NetworkTime } from '../../network/storage/network_time';
import { PubKey } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import type { MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import { changeSentAt } from './change_sent_at';
import { changeTime, correctTime, dateAfterCutOff } from './content/correct_time';
import type { RawMessage } from './content/raw_message';
import { encryptMessage, type StoreMessageRequest } from './encrypt_message';
import { type StoredOnSwarm, storeOnNode } from './store_on_node';

/**
 * Sends one message to the swarm of its receiver. Throws if all attempts fail. Returns the message as it was
 * sent: its time is corrected first if our clock was wrong when it was written.
 */
export async function storeOnSwarm(
  message: RawMessage,
  abortSignal?: AbortSignal,
): Promise<StoredOnSwarm & { message: RawMessage }> {
  const { device, dbMessageIdentifier } = message;
  if (!PubKey.is03Pubkey(device) && !PubKey.is05Pubkey(device)) {
    throw new Error('MessageSender rawMessage was given invalid pubkey');
  }
  const model = await StoredMessages.getMessageById(dbMessageIdentifier);
  const ttl = (model && findTtlOfCopy(model, device)) ?? message.ttl;
  const firstSentAt = model?.getSignedAt();
  let mayHaveArrived = Boolean(firstSentAt);
  // An earlier attempt may have left with another time than that of the queued message, for example after a
  // restart. Keep the time of this attempt, so that receivers recognise the copy.
  const isOtherTime = firstSentAt && firstSentAt !== message.networkTimestampCreated;
  const dated = isOtherTime ? changeTime(message, firstSentAt) : message;
  let sent = { ...(await dateAfterCutOff(dated, { mayHaveArrived })), ttl };
  // The application has ended before it could send this message, so give it the time at which it is sent now.
  if (model && !mayHaveArrived && !sent.clock) sent = changeTime(sent, NetworkTime.now());
  let request: StoreMessageRequest | undefined;

  const storeNoRetries = async (node: Parameters<typeof storeOnNode>[0]) => {
    const corrected = mayHaveArrived ? sent : correctTime(sent);
    if (!request || corrected !== sent) {
      sent = corrected;
      if (model) await noteTime(model, sent.networkTimestampCreated);
      // Encrypt only once: if an answer gets lost and the same bytes are sent again, the swarm keeps one
      // message.
      request = await encryptMessage(sent);
    }
    const batch = {
      destination: device,
      sortedSubRequests: [request],
      method: 'sequence' as const,
      allow401s: false,
      timeoutMs: networkTimings.nodeRequestTimeout,
      abortSignal,
    };
    let stored: StoredOnSwarm | undefined;
    await storeOnNode(node, batch, {
      onStored: async (_, answer) => {
        stored = answer;
      },
      onLostAnswer: () => {
        mayHaveArrived = true;
      },
    });
    if (!stored) throw new Error('The node did not store the message');
    return { ...stored, message: sent };
  };
  try {
    return await askSwarm(device, 'storeOnSwarm', storeNoRetries, abortSignal);
  } catch (error) {
    if (model && !mayHaveArrived) await forgetTime(model);
    throw error;
  }
}

/**
 * Saves the sending time, by which receivers identify the message. Call this before sending: the message may
 * arrive although we never get the node's answer.
 */
async function noteTime(model: MessageModel, sentAt: number): Promise<void> {
  if (model.get('sentSync') || model.get('signedAt') === sentAt) return;
  changeSentAt(model, sentAt);
  model.set({ signedAt: sentAt });
  await model.commit();
}

/**
 * Clears the saved sending time. Called if no node has stored the message, so that the next attempt uses a
 * new time.
 */
async function forgetTime(model: MessageModel): Promise<void> {
  model.set({ signedAt: undefined });
  await model.commit();
}

/**
 * Returns how long our swarm keeps our own copy of a delete-after-read message: as long as the timer, since
 * we have already read it. Returns undefined for other messages.
 */
function findTtlOfCopy(model: MessageModel, device: string): number | undefined {
  const isCounting =
    model.getExpirationType() === 'deleteAfterRead' && UserUtils.isUsFromCache(device);
  return (isCounting && model.getExpireTimerSeconds() * DURATION.SECONDS) || undefined;
}
