/** Takes prepared requests to a swarm: configurations, and messages that have to arrive together with them. */
import { SnodePool } from '../../network/nodes/snode_pool';
import {
  BatchRequests,
  type CallMethod,
  type SubRequestResult,
} from '../../network/storage/batch_requests';
import type { SnodeAPISubRequest } from '../../network/storage/sub_requests/snode_api_sub_request';
import {
  isStoreUserInitiatedSubRequest,
  StoreGroupMessageSubRequest,
  StoreUserMessageSubRequest,
} from '../../network/storage/sub_requests/store';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { retry } from '../../util/retry';
import { ed25519Str } from '../../util/string';
import type { StoreMessageRequest } from './build_store_request';
import { MessageSentHandler } from './sent_handler';
import { readStoreResult, rememberAsSeen, type StoredOnSwarm } from './stored_on_swarm';

const ATTEMPTS = { retries: 2, minTimeout: DURATION.SECONDS, factor: 1 };
const TIMEOUT = 6 * DURATION.SECONDS;

interface Batch {
  /** whose swarm it goes to: an account or a group */
  destination: string;
  sortedSubRequests: SnodeAPISubRequest[];
  method: CallMethod;
  abortSignal?: AbortSignal;
  allow401s: boolean;
}

/**
 * The results in the order of the requests, or null when nobody has answered. A `sequence` that stopped
 * gives fewer of them.
 */
export async function sendEncryptedDataToSnode(batch: Batch): Promise<SubRequestResult[] | null> {
  const messages = batch.sortedSubRequests.filter(isStoreUserInitiatedSubRequest);
  const arrived = new Set<StoreMessageRequest>();
  let results: SubRequestResult[] | null = null;
  let failure: unknown = new Error('the swarm did not store the message');
  try {
    results = await retry(() => sendMessagesDataToSnode(batch, arrived), ATTEMPTS);
  } catch (error) {
    log.warn('sendEncryptedDataToSnode failed with ', (error as Error).message);
    failure = error;
  }
  for (const request of messages) {
    if (!arrived.has(request)) await markAsFailed(request, failure);
  }
  return results;
}

/** One attempt. Whatever it stores is added to `arrived`, also when it fails for the rest. */
async function sendMessagesDataToSnode(
  { destination, sortedSubRequests, method, abortSignal, allow401s }: Batch,
  arrived: Set<StoreMessageRequest>,
): Promise<SubRequestResult[]> {
  checkRequests(destination, sortedSubRequests);
  const results = await BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
    unsignedSubRequests: sortedSubRequests,
    targetNode: await SnodePool.getNodeFromSwarmOrThrow(destination),
    associatedWith: destination,
    method,
    timeoutMs: TIMEOUT,
    allow401s,
    abortSignal,
    onResults: answers => handleResults(destination, sortedSubRequests, answers, arrived),
  });
  const [{ code }] = results;
  if (code !== 200 && !(code === 401 && allow401s)) {
    log.warn(`first result status is not 200 for sendMessagesDataToSnode but: ${code}`);
    throw new Error('sendMessagesDataToSnode: Invalid status code');
  }
  const requests = sortedSubRequests.map(request => request.loggingId());
  log.info(`sent to ${ed25519Str(destination)}: ${requests.join(', ')}`);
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

async function handleResults(
  destination: string,
  requests: SnodeAPISubRequest[],
  results: SubRequestResult[],
  arrived: Set<StoreMessageRequest>,
): Promise<void> {
  const newlyArrived = requests.flatMap((request, index) => {
    const stored = readStoreResult(results[index]);
    const isNew = isStoreUserInitiatedSubRequest(request) && !arrived.has(request);
    return stored && isNew ? [{ request, stored }] : [];
  });
  await rememberAsSeen(
    destination,
    newlyArrived.flatMap(({ request, stored }) =>
      request instanceof StoreGroupMessageSubRequest && request.isForUsToo ? [] : stored,
    ),
  );
  for (const { request, stored } of newlyArrived) {
    arrived.add(request);
    await markAsSent(request, stored);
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
