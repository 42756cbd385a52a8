/** One JSON-RPC call to the storage server of one service node. */

import { snodeHttpsAgent } from '../../shared/tls_profile_names';
import { HTTPError, NotFoundError } from '../../util/errors';
import { getFeatureFlag } from '../../util/feature_flags';
import { log } from '../../util/logger';
import { FetchDestination, insecureNodeFetch, nodeRequestHeaders } from '../insecure_node_fetch';
import { Onions, type SnodeCall } from '../onions/onions';
import type { SnodeReply } from '../onions/read_answer';

/**
 * `associatedWith` is the account or group whose swarm gets the request. Null if the request can go to any
 * node.
 */
export type SnodeRpcCall = Omit<SnodeCall, 'body' | 'headers'>;

const JSON_HEADERS = { 'Content-Type': 'application/json' };

export const VessaRpc = { snodeRpcNoRetries };

async function snodeRpcNoRetries({
  method,
  params,
  ...call
}: SnodeRpcCall & { method: string; params: object }): Promise<SnodeReply> {
  const body = JSON.stringify({ jsonrpc: '2.0', method, params });
  try {
    return getFeatureFlag('disableOnionRequests')
      ? await askDirectly(call, body)
      : await Onions.vornOnionFetchNoRetries({ ...call, body, headers: JSON_HEADERS });
  } catch (error) {
    if ((error as { code?: unknown }).code === 'ENOTFOUND') {
      throw new NotFoundError('Failed to resolve address', error);
    }
    throw error;
  }
}

/** Sends the request without an onion path. For debugging only, because the node sees our address. */
async function askDirectly({ targetNode, timeoutMs }: SnodeRpcCall, body: string) {
  const url = `https://${targetNode.ip}:${targetNode.port}/storage_rpc/v1`;
  log.warn(`insecureNodeFetch => doRequest of ${url}`);
  const answer = await insecureNodeFetch({
    url,
    fetchOptions: {
      method: 'POST',
      body,
      headers: { ...nodeRequestHeaders, ...JSON_HEADERS },
      timeoutMs,
      tlsProfile: snodeHttpsAgent,
    },
    destination: FetchDestination.SERVICE_NODE,
    caller: 'doRequestNoRetries',
  });
  const text = await answer.text();
  if (!answer.ok) throw new HTTPError('Vorn_rpc error', answer);
  return { status: answer.status, body: text };
}
