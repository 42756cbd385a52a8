/** Takes prepared requests to a swarm: messages, and the configurations that have to arrive together with them. */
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
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import type { StoreMessageRequest } from './build_store_request';
import { readStoreResult, rememberAsSeen, type StoredOnSwarm } from './stored_on_swarm';

export interface Batch {
  /** whose swarm it goes to: an account or a group */
  destination: string;
  /**
   * In ascending requestOrder(), where equal orders may follow each other. The first request
   * decides whether a node counts as having accepted the batch.
   */
  sortedSubRequests: SnodeAPISubRequest[];
  method: CallMethod;
  abortSignal?: AbortSignal;
  /**
   * If true, a 401 for the first request is returned to the caller as a result, and no other node
   * is asked because of it.
   */
  allow401s: boolean;
}

type OnStored = (request: StoreMessageRequest, stored: StoredOnSwarm) => Promise<void>;

/**
 * Asks node after node until one accepts the first request, or throws. `onStored` is called once for each message
 * that a node has stored, even if that node refuses the rest.
 */
export async function storeBatch(batch: Batch, onStored: OnStored): Promise<SubRequestResult[]> {
  const { destination, sortedSubRequests, abortSignal } = batch;
  checkRequests(destination, sortedSubRequests);
  const requests = sortedSubRequests.map(request => request.loggingId()).join(', ');
  // Shared by all attempts: a message that one node stored before its batch was given up is not
  // reported again when the next node stores it, too.
  const arrived = new Set<StoreMessageRequest>();
  const results = await askSwarm(
    destination,
    `storeBatch: ${requests}`,
    node => storeBatchNoRetries(node, batch, arrived, onStored),
    abortSignal,
  );
  log.info(`sent to ${ed25519Str(destination)}: ${requests}`);
  return results;
}

async function storeBatchNoRetries(
  targetNode: Snode,
  { destination, sortedSubRequests, method, abortSignal, allow401s }: Batch,
  arrived: Set<StoreMessageRequest>,
  onStored: OnStored,
): Promise<SubRequestResult[]> {
  const results = await BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
    unsignedSubRequests: sortedSubRequests,
    targetNode,
    associatedWith: destination,
    method,
    timeoutMs: networkTimings.nodeRequestTimeout,
    allow401s,
    abortSignal,
    onResults: async answers => {
      const newlyStored = findNewlyStored(sortedSubRequests, answers, arrived);
      // These group messages are not marked as seen, so that polling still handles them on this
      // device.
      const isForUs = (request: StoreMessageRequest) =>
        request instanceof StoreGroupMessageSubRequest && request.isForUsToo;
      // Comes before the callbacks, so that a poll that runs while onStored is still working
      // already finds the hashes.
      await rememberAsSeen(
        destination,
        newlyStored.flatMap(({ request, stored }) => (isForUs(request) ? [] : stored)),
      );
      for (const { request, stored } of newlyStored) {
        // Added before the callback is awaited: should onStored throw, a later attempt still does
        // not report this message twice.
        arrived.add(request);
        await onStored(request, stored);
      }
    },
  });
  const [first] = sortedSubRequests;
  const [{ code }] = results;
  // For a message, 200 is not enough: an answer without a hash or a time leaves it out of arrived,
  // and the batch fails. Later requests are not checked here: codes 200 and 500 return normally,
  // 500 and 200 throw.
  const isAccepted = code === 200 && (!isStoreUserInitiatedSubRequest(first) || arrived.has(first));
  if (!isAccepted && !(code === 401 && allow401s)) {
    throw new Error(`The node did not accept the first request. Status: ${code}`);
  }
  return results;
}

function checkRequests(destination: string, requests: SnodeAPISubRequest[]): void {
  if (requests.some(request => request.destination !== destination)) {
    throw new Error(
      'sendMessagesDataToSnode tried to send batch request containing sub request not for the right destination',
    );
  }
  const orders = requests.map(request => request.requestOrder());
  // At index 0 the comparison is with undefined, which is false. Orders 0, 0, 1 pass, while 1, 0
  // throws because 0 < 1.
  if (orders.some((order, index) => order < orders[index - 1])) {
    throw new Error(
      'assertRequestsAreSorted: Some sub requests are not correctly sorted by requestOrder().',
    );
  }
}

function findNewlyStored(
  requests: SnodeAPISubRequest[],
  results: SubRequestResult[],
  arrived: ReadonlySet<StoreMessageRequest>,
) {
  // Answers belong to requests by position. A request without an answer is skipped like one that
  // was refused, and so are configurations, even when stored.
  return requests.flatMap((request, index) => {
    const stored = readStoreResult(results[index]);
    const isNew = isStoreUserInitiatedSubRequest(request) && !arrived.has(request);
    return stored && isNew ? [{ request, stored }] : [];
  });
}
