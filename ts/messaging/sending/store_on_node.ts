/** Sends encrypted messages, and configurations that belong to them, to one node of a swarm. */
import { Data } from '../../data/data';
import { ERROR_CODE_NO_CONNECT } from '../../network/network_errors';
import type { Snode } from '../../network/nodes/snode';
import {
  BatchRequests,
  type CallMethod,
  type SubRequestResult,
} from '../../network/storage/batch_requests';
import { NetworkTime } from '../../network/storage/network_time';
import type { SnodeAPISubRequest } from '../../network/storage/sub_requests/snode_api_sub_request';
import { isStoreUserInitiatedSubRequest } from '../../network/storage/sub_requests/store';
import { TTL_DEFAULT } from '../../util/constants';
import { OnionPathEmptyError } from '../../util/errors';
import type { StoreMessageRequest } from './encrypt_message';

export interface Batch {
  /** The account or group whose swarm gets the requests. */
  destination: string;
  sortedSubRequests: SnodeAPISubRequest[];
  method: CallMethod;
  abortSignal?: AbortSignal;
  allow401s: boolean;
  /** How long the node may take to answer, in milliseconds. */
  timeoutMs: number;
}

/** A node's answer when it has stored a message. */
export interface StoredOnSwarm {
  hash: string;
  /** By the clock of the node, in milliseconds. */
  storedAt: number;
}

export interface Listeners {
  /** Called for each message that the node has stored, even if it refuses the rest. */
  onStored(request: StoreMessageRequest, stored: StoredOnSwarm): Promise<void>;
  /** Called if the answer got lost. The node may have stored the messages all the same. */
  onLostAnswer?(): void;
}

/**
 * Sends the requests to one node. Throws if the node does not accept the first one. Also marks our own
 * messages as seen, so that polling the swarm does not handle them as new ones.
 */
export async function storeOnNode(
  targetNode: Snode,
  { destination, sortedSubRequests, method, abortSignal, allow401s, timeoutMs }: Batch,
  { onStored, onLostAnswer }: Listeners,
): Promise<SubRequestResult[]> {
  let isRefused = false;
  let stored: ReturnType<typeof findStored> = [];
  const onResults = async (answers: SubRequestResult[]) => {
    isRefused = answers.every(({ code }) => code >= 400 && code < 500);
    stored = findStored(sortedSubRequests, answers);
    await markAsSeen(
      destination,
      stored.flatMap(({ request, answer }) => (request.isForUsToo ? [] : answer)),
    );
    for (const { request, answer } of stored) await onStored(request, answer);
  };
  try {
    const results = await BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
      unsignedSubRequests: sortedSubRequests,
      targetNode,
      associatedWith: destination,
      method,
      timeoutMs,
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

function findStored(requests: SnodeAPISubRequest[], results: SubRequestResult[]) {
  return requests.flatMap((request, index) => {
    const answer = readStoreResult(results[index]);
    return answer && isStoreUserInitiatedSubRequest(request) ? [{ request, answer }] : [];
  });
}

/** Returns undefined if the node has not stored the message. */
function readStoreResult(result: SubRequestResult | undefined): StoredOnSwarm | undefined {
  const { hash, t: storedAt } = result?.body ?? {};
  const isStored = result?.code === 200 && hash && typeof hash === 'string';
  return isStored && typeof storedAt === 'number' ? { hash, storedAt } : undefined;
}

async function markAsSeen(conversationId: string, stored: StoredOnSwarm[]): Promise<void> {
  const expiresAt = NetworkTime.now() + TTL_DEFAULT.CONTENT_MESSAGE;
  await Data.saveSeenMessageHashes(stored.map(({ hash }) => ({ hash, expiresAt, conversationId })));
}
