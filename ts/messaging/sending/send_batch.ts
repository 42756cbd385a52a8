/**
 * Sends prepared requests to a swarm: messages, and configurations that must be stored together with them.
 */
import { networkTimings } from '../../network/network_timings';
import { askSwarm } from '../../network/storage/ask_swarm';
import type { SubRequestResult } from '../../network/storage/batch_requests';
import type { SnodeAPISubRequest } from '../../network/storage/sub_requests/snode_api_sub_request';
import {
  isStoreUserInitiatedSubRequest,
  StoreUserMessageSubRequest,
} from '../../network/storage/sub_requests/store';
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import type { StoreMessageRequest } from './encrypt_message';
import { MessageSentHandler } from './save_result';
import { type Batch, type StoredOnSwarm, storeOnNode } from './store_on_node';

/**
 * Sends the requests to one node after another, until a node accepts the first request. Saves the result of
 * each message. Returns the node's results, or null if no node has accepted the first request. A `sequence`
 * ends at the first failure, so it may have fewer results than requests.
 */
export async function sendEncryptedDataToSnode(
  batch: Omit<Batch, 'timeoutMs'>,
): Promise<SubRequestResult[] | null> {
  const { destination, sortedSubRequests, abortSignal } = batch;
  const unsent = new Set(sortedSubRequests.filter(isStoreUserInitiatedSubRequest));
  const onStored = async (request: StoreMessageRequest, stored: StoredOnSwarm) => {
    // Save only the first result, since several nodes may store the same message.
    if (unsent.delete(request)) await markAsSent(request, stored);
  };
  let results: SubRequestResult[] | null = null;
  let failure: unknown = new Error('the swarm did not store the message');
  try {
    checkRequests(destination, sortedSubRequests);
    const requests = sortedSubRequests.map(request => request.loggingId()).join(', ');
    results = await askSwarm(
      destination,
      `sendEncryptedDataToSnode: ${requests}`,
      node => storeOnNode(node, { ...batch, timeoutMs: networkTimings.batchTimeout }, { onStored }),
      abortSignal,
    );
    log.info(`sent to ${ed25519Str(destination)}: ${requests}`);
  } catch (error) {
    log.warn('sendEncryptedDataToSnode failed with ', (error as Error).message);
    failure = error;
  }
  for (const request of unsent) await markAsFailed(request, failure);
  return results;
}

function checkRequests(destination: string, requests: SnodeAPISubRequest[]): void {
  if (requests.some(request => request.destination !== destination)) {
    throw new Error(
      'sendMessagesDataToSnode tried to send batch request containing sub request not for the right destination',
    );
  }
  const orders = requests.map(request => request.requestOrder());
  if (orders.some((order, index) => order < orders[index - 1])) {
    throw new Error(
      'assertRequestsAreSorted: Some sub requests are not correctly sorted by requestOrder().',
    );
  }
}

async function markAsSent(request: StoreMessageRequest, { hash, storedAt }: StoredOnSwarm) {
  const { destination: device, dbMessageIdentifier, createdAtNetworkTimestamp: sentAtMs } = request;
  if (!dbMessageIdentifier) return;
  await MessageSentHandler.handleSwarmMessageSentSuccess({
    device,
    dbMessageIdentifier,
    plainTextBuffer: request instanceof StoreUserMessageSubRequest ? request.plainTextBuffer : null,
    sentAtMs,
    storedAtServerMs: storedAt,
    storedHash: hash,
  });
}

async function markAsFailed(request: StoreMessageRequest, error: unknown): Promise<void> {
  const { destination: device, dbMessageIdentifier } = request;
  if (!dbMessageIdentifier) return;
  await MessageSentHandler.handleSwarmMessageSentFailure({ device, dbMessageIdentifier }, error);
}
