/** Takes one message to the swarm of its receiver. What that means for the stored message is up to the caller. */
import { Data } from '../../data/data';
import { UserUtils } from '../../identity/user';
import { askSwarm } from '../../network/storage/ask_swarm';
import { PubKey } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import type { MessageModel } from '../messages/message';
import { buildStoreRequest, type StoreMessageRequest } from './build_store_request';
import { correctTime } from './content/correct_time';
import type { RawMessage } from './content/raw_message';
import { storeBatchNoRetries } from './store_batch';
import type { StoredOnSwarm } from './stored_on_swarm';

/**
 * Throws if no attempt succeeds. Returns the message with the time that it got: one that was written while our
 * clock was wrong is dated anew, unless it may have arrived already.
 */
export async function storeMessage(
  message: RawMessage,
  abortSignal?: AbortSignal,
): Promise<StoredOnSwarm & { message: RawMessage }> {
  const { device, dbMessageIdentifier } = message;
  if (!PubKey.is03Pubkey(device) && !PubKey.is05Pubkey(device)) {
    throw new Error('MessageSender rawMessage was given invalid pubkey');
  }
  const model = await Data.getMessageById(dbMessageIdentifier);
  const ttl = (model && findTtlOfCopy(model, device)) ?? message.ttl;
  let sent = { ...message, ttl };
  let request: StoreMessageRequest | undefined;
  let mayHaveArrived = Boolean(model?.get('signedAt'));

  const storeNoRetries = async (node: Parameters<typeof storeBatchNoRetries>[0]) => {
    const corrected = mayHaveArrived ? sent : correctTime(sent);
    if (!request || corrected !== sent) {
      sent = corrected;
      if (model) await noteTime(model, sent.networkTimestampCreated);
      // sealed once: after a lost answer, the swarm still keeps one message
      request = await buildStoreRequest(sent);
    }
    const batch = {
      destination: device,
      sortedSubRequests: [request],
      method: 'sequence' as const,
      allow401s: false,
      abortSignal,
    };
    let stored: StoredOnSwarm | undefined;
    await storeBatchNoRetries(node, batch, {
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
    return await askSwarm(device, 'storeMessage', storeNoRetries, abortSignal);
  } catch (error) {
    if (model && !mayHaveArrived) await forgetTime(model);
    throw error;
  }
}

/** Before it leaves: others know it by this time, even if we never hear that it has arrived. */
async function noteTime(model: MessageModel, sentAt: number): Promise<void> {
  if (model.get('sentSync') || model.get('signedAt') === sentAt) return;
  model.set({ sent_at: sentAt, signedAt: sentAt });
  await model.commit();
}

/** No node has it: sent again, it gets a new time. */
async function forgetTime(model: MessageModel): Promise<void> {
  model.set({ signedAt: undefined });
  await model.commit();
}

/** What ends after reading was read by its author already. */
function findTtlOfCopy(model: MessageModel, device: string): number | undefined {
  const isCounting =
    model.getExpirationType() === 'deleteAfterRead' && UserUtils.isUsFromCache(device);
  return (isCounting && model.getExpireTimerSeconds() * DURATION.SECONDS) || undefined;
}
