/**
 * Sends prepared requests to a swarm: messages, and configurations that must be stored together with them.
 */
import { ERROR_CODE_NO_CONNECT } from '../../network/network_errors';
import { networkTimings } from '../../network/network_timings';
import type { Snode } from '../../network/nodes/snode';
import { askSwarm } from '../../network/storage/ask_swarm';
import {
  BatchRequests,
  type CallMethod,
  type SubRequestResult,
} from '../../network/storage/batch_requests';
import type { SnodeAPISubRequest } from '../../network/storage/sub_requests/snode_api_sub_request';
import {
  isStoreUserInitiatedSubRequest,
  StoreGroupMessageSubRequest,
} from '../../network/storage/sub_requests/store';
import { OnionPathEmptyError } from '../../util/errors';
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import type { StoreMessageRequest } from './encrypt_message';
import { readStoreResult, rememberAsSeen, type StoredOnSwarm } from './stored_on_swarm';

export interface Batch {
  /** The account or group whose swarm gets the requests. */
  destination: string;
  sortedSubRequests: SnodeAPISubRequest[];
  method: CallMethod;
  abortSignal?: AbortSignal;
  allow401s: boolean;
}

interface Listeners {
  /** Called for each message that the node has stored, even if it refuses the rest. */
  onStored(request: StoreMessageRequest, stored: StoredOnSwarm): Promise<void>;
  /** Called if the answer got lost, so that the node may or may not have stored the messages. */
  onLostAnswer?(): void;
}

/**
 * Sends the requests to a swarm. Tries several nodes until one accepts the first request, and throws if none
 * does. Calls `onStored` once for each stored message.
 */
export async function storeBatch(
  batch: Batch,
  onStored: Listeners['onStored'],
): Promise<SubRequestResult[]> {
  const { destination, sortedSubRequests, abortSignal } = batch;
  checkRequests(destination, sortedSubRequests);
  const requests = sortedSubRequests.map(request => request.loggingId()).join(', ');
  const arrived = new Set<StoreMessageRequest>();
  const onFirstStored: typeof onStored = async (request, stored) => {
    if (arrived.has(request)) return;
    arrived.add(request);
    await onStored(request, stored);
  };
  const results = await askSwarm(
    destination,
    `storeBatch: ${requests}`,
    node => storeOnNode(node, batch, { onStored: onFirstStored }),
    abortSignal,
  );
  log.info(`sent to ${ed25519Str(destination)}: ${requests}`);
  return results;
}

export async function storeOnNode(
  targetNode: Snode,
  { destination, sortedSubRequests, method, abortSignal, allow401s }: Batch,
  { onStored, onLostAnswer }: Listeners,
): Promise<SubRequestResult[]> {
  let isRefused = false;
  let stored: ReturnType<typeof findStored> = [];
  const onResults = async (answers: SubRequestResult[]) => {
    isRefused = answers.every(({ code }) => code >= 400 && code < 500);
    stored = findStored(sortedSubRequests, answers);
    await rememberAsSeen(
      destination,
      stored.flatMap(({ request, answer }) => (isForUsToo(request) ? [] : answer)),
    );
    for (const { request, answer } of stored) await onStored(request, answer);
  };
  try {
    const results = await BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
      unsignedSubRequests: sortedSubRequests,
      targetNode,
      associatedWith: destination,
      method,
      timeoutMs: networkTimings.nodeRequestTimeout,
      allow401s,
      abortSignal,
      onResults,
    });
    const [{ code }] = results;
    const [first] = sortedSubRequests;
    const isAccepted = isStoreUserInitiatedSubRequest(first)
      ? stored.some(({ request }) => request === first)
      : code === 200;
    if (isAccepted || (code === 401 && allow401s)) return results;
    throw new Error(`The node did not accept the first request. Status: ${code}`);
  } catch (error) {
    if (!isRefused && mayHaveLeft(error as Error)) onLostAnswer?.();
    throw error;
  }
}

function mayHaveLeft(error: Error): boolean {
  return !(error instanceof OnionPathEmptyError) && error.message !== ERROR_CODE_NO_CONNECT;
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

function findStored(requests: SnodeAPISubRequest[], results: SubRequestResult[]) {
  return requests.flatMap((request, index) => {
    const answer = readStoreResult(results[index]);
    return answer && isStoreUserInitiatedSubRequest(request) ? [{ request, answer }] : [];
  });
}

function isForUsToo(request: StoreMessageRequest): boolean {
  return request instanceof StoreGroupMessageSubRequest && request.isForUsToo;
}
