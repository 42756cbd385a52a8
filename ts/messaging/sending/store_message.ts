/** Takes one message to the swarm of its receiver. What that means for the stored message is up to the caller. */
import { Data } from '../../data/data';
import { UserUtils } from '../../identity/user';
import { ERROR_421_HANDLED_RETRY_REQUEST } from '../../network/network_errors';
import { networkTimings } from '../../network/network_timings';
import { SnodePool } from '../../network/nodes/snode_pool';
import { BatchRequests } from '../../network/storage/batch_requests';
import { PubKey } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { AbortError, retry } from '../../util/retry';
import type { MessageModel } from '../messages/message';
import { buildStoreRequest, type StoreMessageRequest } from './build_store_request';
import type { RawMessage } from './content/raw_message';
import { readStoreResult, rememberAsSeen, type StoredOnSwarm } from './stored_on_swarm';

const ATTEMPTS = { retries: 2, minTimeout: 100, factor: 1 };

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

  let request: StoreMessageRequest | undefined;
  const stored = await retry(
    async () => {
      // the same bytes each time: after a lost answer, the swarm still keeps one message
      request ??= await buildStoreRequest({ ...message, ttl });
      return sendOnce(request, abortSignal);
    },
    {
      ...ATTEMPTS,
      onFailedAttempt: ({ error, attemptNumber, retriesLeft }) =>
        log.warn(
          `[sendSingleMessage] attempt #${attemptNumber} failed. ${retriesLeft} retries left... Error: ${error.message}`,
        ),
    },
  );
  await rememberAsSeen(device, [stored]);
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

async function sendOnce(
  request: StoreMessageRequest,
  abortSignal?: AbortSignal,
): Promise<StoredOnSwarm> {
  const { destination } = request;
  try {
    const [result] = await BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
      unsignedSubRequests: [request],
      targetNode: await SnodePool.getNodeFromSwarmOrThrow(destination),
      associatedWith: destination,
      method: 'sequence',
      allow401s: false,
      timeoutMs: networkTimings.nodeRequestTimeout,
      abortSignal,
    });
    const stored = readStoreResult(result);
    if (!stored) throw new Error(`The node did not store the message. Status: ${result.code}`);
    return stored;
  } catch (error) {
    // the next attempt goes to a node of the right swarm
    const isOtherSwarm = (error as Error).message === ERROR_421_HANDLED_RETRY_REQUEST;
    throw isOtherSwarm && error instanceof AbortError ? error.originalError : error;
  }
}
