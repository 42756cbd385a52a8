/** Sends up to 20 requests in one call to a service node. Retrying is up to the caller. */
import pick from 'lodash/pick.js';
import sampleSize from 'lodash/sampleSize.js';
import { UserUtils } from '../../identity/user';
import { DURATION } from '../../util/constants';
import { getFeatureFlag } from '../../util/feature_flags';
import { log } from '../../util/logger';
import { networkTimings } from '../network_timings';
import { getPoolInMemory } from '../nodes/pool';
import { isClockRefusal, processOnionRequestErrorAtDestination } from '../onions/onions';
import { GetNetworkTime, NetworkTime } from './network_time';
import { storeInOurSwarm } from './stores_in_our_swarm';
import { builtRequestToLoggingId } from './sub_requests/logging_id';
import { NetworkTimeSubRequest } from './sub_requests/network';
import {
  type BuiltSnodeSubRequest,
  MAX_SUBREQUESTS_COUNT,
  type SnodeAPISubRequest,
} from './sub_requests/snode_api_sub_request';
import { type SnodeRpcCall, VessaRpc } from './vessa_rpc';

/** Only these parameters of requests are logged. They contain no keys, ids or signatures. */
const LOGGED_PARAMS = [
  ...['namespace', 'timestamp', 'ttl', 'last_hash', 'max_size'],
  ...['messages', 'expiry', 'extend', 'shorten', 'endpoint'],
];
const ASKED_FOR_TIME = 3;
/**
 * If our clock differs more than this from the network's time, it counts as wrong. Nodes accept a larger
 * difference.
 */
const CLOCK_TOLERANCE = 30 * DURATION.SECONDS;

/** A sequence stops at its first failure, a batch does not. */
export type CallMethod = 'batch' | 'sequence';

export interface SubRequestResult {
  /** The result of this request, as an HTTP status. */
  code: number;
  /** The node's answer, whose format is not checked yet. */
  body: Record<string, unknown>;
}

export const BatchRequests = {
  doSnodeBatchRequestNoRetries,
  doUnsignedSnodeBatchRequestNoRetries,
  signSubRequests,
};

type BatchCall = SnodeRpcCall & {
  method: CallMethod;
  /** Called with the results of all requests, even if one of them has failed and the call rejects. */
  onResults?: (results: SubRequestResult[]) => Promise<void>;
};

/**
 * Signs the requests and sends them. Call this again for each attempt, because nodes refuse old signatures.
 */
async function doUnsignedSnodeBatchRequestNoRetries({
  unsignedSubRequests,
  ...call
}: BatchCall & { unsignedSubRequests: SnodeAPISubRequest[] }) {
  const send = async () => {
    const subRequests = await signSubRequests(unsignedSubRequests);
    return doSnodeBatchRequestNoRetries({ subRequests, ...call });
  };
  return unsignedSubRequests.some(isStoreForUs) ? storeInOurSwarm(send) : send();
}

function isStoreForUs({ method, destination }: SnodeAPISubRequest): boolean {
  return method === 'store' && UserUtils.isUsFromCache(destination);
}

async function signSubRequests(subRequests: SnodeAPISubRequest[]): Promise<BuiltSnodeSubRequest[]> {
  const built = await Promise.all(subRequests.map(request => request.build()));
  if (getFeatureFlag('debugBuiltSnodeRequests')) {
    const shown = built.map(({ method, params }) => ({ method, ...pick(params, LOGGED_PARAMS) }));
    log.debug('signSubRequests: ', shown);
  }
  return built;
}

/**
 * Sends signed requests. Returns their results in the same order. Throws if one shows that the node has
 * failed.
 */
async function doSnodeBatchRequestNoRetries({
  method,
  subRequests,
  onResults,
  ...call
}: BatchCall & { subRequests: BuiltSnodeSubRequest[] }): Promise<SubRequestResult[]> {
  log.debug(
    `doSnodeBatchRequestNoRetries "${method}": [${subRequests.map(builtRequestToLoggingId).join(', ')}]`,
  );
  if (subRequests.length > MAX_SUBREQUESTS_COUNT) {
    const message = `batch subRequests count cannot be more than ${MAX_SUBREQUESTS_COUNT}. Got ${subRequests.length}`;
    log.error(message);
    throw new Error(message);
  }
  const start = performance.now();
  const { jumps } = NetworkTime.readClock();
  const answer = await VessaRpc.snodeRpcNoRetries({
    ...call,
    method,
    params: { requests: subRequests },
  });
  const results = decodeBatchRequest(answer);
  await onResults?.(results);
  const { pubkey_ed25519: nodeKey } = call.targetNode;
  const ownOffset = NetworkTime.getLatestTimestampOffset();
  const durationMs = performance.now() - start;
  const nodeTime = results.find(({ body }) => body.t)?.body.t;
  // If the computer has slept since the node answered, the node's time is outdated.
  if (NetworkTime.readClock().jumps === jumps) {
    GetNetworkTime.handleTimestampOffsetFromNetwork(method, nodeTime, nodeKey, durationMs);
  }
  // Nodes check our clock only in requests to a swarm, because only these contain our time.
  // `doOthersAgreeWith` sends no such requests, so this cannot become an endless loop.
  const isClockRefused = call.associatedWith && results.some(({ code }) => isClockRefusal(code));
  const isOurClockRight = Boolean(isClockRefused && (await doOthersAgreeWith(ownOffset)));
  for (const { code, body } of results) {
    if (code === 200) continue;
    await processOnionRequestErrorAtDestination({
      statusCode: code,
      body: JSON.stringify(body),
      associatedWith: call.associatedWith,
      destinationSnodeEd25519: nodeKey,
      allow401s: call.allow401s,
      isOurClockRight,
    });
  }
  return results;
}

/**
 * Asks other nodes for the time, which also corrects our clock. Returns true if our clock was right before.
 */
async function doOthersAgreeWith(ownOffset: number): Promise<boolean> {
  const hasAnswer = await askForNetworkTime();
  const error = Math.abs(NetworkTime.getLatestTimestampOffset() - ownOffset);
  return hasAnswer && error < CLOCK_TOLERANCE;
}

/** Asks a few nodes, whose answers correct our clock. Returns false if none has answered. */
export async function askForNetworkTime(): Promise<boolean> {
  const answers = await Promise.allSettled(
    sampleSize(getPoolInMemory(), ASKED_FOR_TIME).map(targetNode =>
      doUnsignedSnodeBatchRequestNoRetries({
        unsignedSubRequests: [new NetworkTimeSubRequest()],
        targetNode,
        associatedWith: null,
        method: 'batch',
        timeoutMs: networkTimings.nodeRequestTimeout,
      }),
    ),
  );
  return answers.some(({ status }) => status === 'fulfilled');
}

function decodeBatchRequest({ status, body }: { status: number; body: string }) {
  try {
    if (status !== 200) throw new Error(`decodeBatchRequest invalid status code: ${status}`);
    const results: Array<Partial<SubRequestResult> | null> | undefined = JSON.parse(body)?.results;
    if (!Array.isArray(results)) throw new Error('decodeBatchRequest results is not an array');
    if (results.length === 0) throw new Error('decodeBatchRequest results an empty array');
    return results.map(result => ({ code: Number(result?.code), body: result?.body ?? {} }));
  } catch (error) {
    log.error('decodeBatchRequest failed with ', (error as Error).message);
    throw error;
  }
}
