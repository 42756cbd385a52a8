/** Takes one message to the swarm of its receiver. What that means for the stored message is up to the caller. */
import { Data } from '../../data/data';
import { UserUtils } from '../../identity/user';
import { PubKey } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import type { MessageModel } from '../messages/message';
import { buildStoreRequest } from './build_store_request';
import type { RawMessage } from './content/raw_message';
import { storeBatch } from './store_batch';
import type { StoredOnSwarm } from './stored_on_swarm';

/** Throws when no attempt succeeds. */
export async function storeMessage(
  message: RawMessage,
  abortSignal?: AbortSignal,
): Promise<StoredOnSwarm> {
  const { device, dbMessageIdentifier, networkTimestampCreated } = message;
  if (!PubKey.is03Pubkey(device) && !PubKey.is05Pubkey(device)) {
    throw new Error('MessageSender rawMessage was given invalid pubkey');
  }
  const model = await Data.getMessageById(dbMessageIdentifier);
  if (model) await dateMessage(model, networkTimestampCreated);
  const ttl = (model && findTtlOfCopy(model, device)) ?? message.ttl;

  let stored: StoredOnSwarm | undefined;
  const batch = {
    destination: device,
    // sealed once: after a lost answer, the swarm still keeps one message
    sortedSubRequests: [await buildStoreRequest({ ...message, ttl })],
    method: 'sequence' as const,
    allow401s: false,
    abortSignal,
  };
  await storeBatch(batch, async (_, answer) => {
    stored = answer;
  });
  if (!stored) throw new Error('The swarm did not store the message');
  return stored;
}

/** Before it leaves: others know it by this time, even if we never hear that it has arrived. */
async function dateMessage(model: MessageModel, sentAt: number): Promise<void> {
  if (model.get('sentSync') || model.getSentAt() === sentAt) return;
  model.setSentAt(sentAt);
  await model.commit();
}

/** What ends after reading was read by its author already. */
function findTtlOfCopy(model: MessageModel, device: string): number | undefined {
  const isCounting =
    model.getExpirationType() === 'deleteAfterRead' && UserUtils.isUsFromCache(device);
  return (isCounting && model.getExpireTimerSeconds() * DURATION.SECONDS) || undefined;
}
