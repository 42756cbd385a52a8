/** Up to 20 requests in one call to one service node. One attempt: whoever calls tries again. */
import { getFeatureFlag } from '../../util/feature_flags';
import { log } from '../../util/logger';
import { processOnionRequestErrorAtDestination } from '../onions/onions';
import { GetNetworkTime } from './network_time';
import { builtRequestToLoggingId } from './sub_requests/logging_id';
import {
  type BuiltSnodeSubRequest,
  MAX_SUBREQUESTS_COUNT,
  type SnodeAPISubRequest,
} from './sub_requests/snode_api_sub_request';
import { type SnodeRpcCall, VessaRpc } from './vessa_rpc';

/** A sequence ends with its first failure, a batch does not. */
export type CallMethod = 'batch' | 'sequence';

export interface SubRequestResult {
  /** like an HTTP status */
  code: number;
  /** whatever the node has sent */
  body: Record<string, unknown>;
}

export const BatchRequests = {
  doSnodeBatchRequestNoRetries,
  doUnsignedSnodeBatchRequestNoRetries,
  signSubRequests,
};

/** Every call signs anew, so that a retry carries the time at which it is made. */
async function doUnsignedSnodeBatchRequestNoRetries({
  unsignedSubRequests,
  ...call
}: SnodeRpcCall & { method: CallMethod; unsignedSubRequests: SnodeAPISubRequest[] }) {
  const subRequests = await signSubRequests(unsignedSubRequests);
  return doSnodeBatchRequestNoRetries({ subRequests, ...call });
}

async function signSubRequests(subRequests: SnodeAPISubRequest[]): Promise<BuiltSnodeSubRequest[]> {
  const built = await Promise.all(subRequests.map(request => request.build()));
  if (getFeatureFlag('debugBuiltSnodeRequests')) {
    log.debug('signSubRequests: ', built);
  }
  return built;
}

/** The results in the order of the requests. The first one that says that the node failed is thrown. */
async function doSnodeBatchRequestNoRetries({
  method,
  subRequests,
  ...call
}: SnodeRpcCall & { method: CallMethod; subRequests: BuiltSnodeSubRequest[] }): Promise<
  SubRequestResult[]
> {
  log.debug(
    `doSnodeBatchRequestNoRetries "${method}": [${subRequests.map(builtRequestToLoggingId).join(', ')}]`,
  );
  if (subRequests.length > MAX_SUBREQUESTS_COUNT) {
    const message = `batch subRequests count cannot be more than ${MAX_SUBREQUESTS_COUNT}. Got ${subRequests.length}`;
    log.error(message);
    throw new Error(message);
  }
  const answer = await VessaRpc.snodeRpcNoRetries({
    ...call,
    method,
    params: { requests: subRequests },
  });
  const results = decodeBatchRequest(answer);
  // before anything else: a node that refuses because of our clock tells the right time
  subRequests.forEach((request, index) => {
    GetNetworkTime.handleTimestampOffsetFromNetwork(request.method, results[index]?.body.t);
  });
  for (const { code, body } of results) {
    if (code === 200) continue;
    await processOnionRequestErrorAtDestination({
      statusCode: code,
      body: JSON.stringify(body),
      associatedWith: call.associatedWith,
      destinationSnodeEd25519: call.targetNode.pubkey_ed25519,
      allow401s: call.allow401s,
    });
  }
  return results;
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
