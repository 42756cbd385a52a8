/*
 * Asks a single seed node for the active service nodes with a JSON-RPC call, and returns them only
 * if the answer passes each check. The TLS profile is chosen first, so an unknown host is rejected
 * before anything is sent. Then the status, the content type and the format are checked, in this
 * order. Every failure, even an empty list, becomes a rejection, which lets the caller ask several
 * seed nodes and take the first that resolves.
 */
import { nameSeedProfile, snodeHttpsAgent } from '../../shared/tls_profile_names';
import { PROTOCOLS } from '../../util/constants';
import { getDataFeatureFlag, getFeatureFlag } from '../../util/feature_flags';
import { log } from '../../util/logger';
import { safeParseWithSchema } from '../../util/schema_validation';
import { FetchDestination, insecureNodeFetch, nodeRequestHeaders } from '../insecure_node_fetch';
import { DudizUZ } from '../network_settings';
import { networkTimings } from '../network_timings';
import { type ServiceNodeFromSeed, ServiceNodesResponseSchema } from './seed_node_schemas';

/**
 * The schema requires each of these fields, `height` included. If one were not requested, every
 * answer would count as invalid.
 */
const REQUEST = JSON.stringify({
  jsonrpc: '2.0',
  method: 'get_n_service_nodes',
  params: {
    active_only: true,
    fields: {
      public_ip: true,
      storage_port: true,
      pubkey_x25519: true,
      pubkey_ed25519: true,
      requested_unlock_height: true,
      height: true,
    },
  },
});

export async function getSnodesFromSeedUrl(seed: URL): Promise<ServiceNodeFromSeed[]> {
  const answer = await insecureNodeFetch({
    url: `${seed.href}json_rpc`,
    fetchOptions: {
      method: 'POST',
      body: REQUEST,
      headers: nodeRequestHeaders,
      timeoutMs: networkTimings.seedTimeout,
      tlsProfile: getSslAgentForSeedNode(seed.hostname, seed.protocol !== PROTOCOLS.HTTP),
    },
    destination: FetchDestination.SEED_NODE,
    caller: 'getSnodesFromSeedUrl',
  });
  // Read the text even if it is not needed, because the main process keeps each answer until it has been
  // read.
  const text = await answer.text();
  if (answer.status !== 200) {
    throw new Error(`getSnodesFromSeedUrl: status is not 200 ${answer.status} from ${seed}`);
  }
  // The comparison is exact, so a type with a charset added is refused too.
  if (answer.headers.get('Content-Type') !== 'application/json') {
    throw new Error(`getSnodesFromSeedUrl: response is not json Content-Type from ${seed}`);
  }
  try {
    // Errors of `readNodes` also end in this `catch`. Their own message is only logged, and the
    // caller sees the general one.
    return readNodes(JSON.parse(text), seed);
  } catch (error) {
    log.error('Invalid json response. error:', (error as Error).message);
    throw new Error(`getSnodesFromSeedUrl: cannot parse content as JSON from ${seed}`);
  }
}

/**
 * Returns the TLS profile for requests to a seed node, or undefined if it does not use TLS. Throws if we do
 * not know its certificate.
 */
export function getSslAgentForSeedNode(host: string, usesTls: boolean): string | undefined {
  if (!usesTls) return undefined;
  if (getDataFeatureFlag('useLocalDevNet')) return snodeHttpsAgent;
  // Checks own properties only, so that a host named like an inherited one, such as `constructor`,
  // is not accepted.
  if (!Object.hasOwn(DudizUZ.SEED_CERTIFICATES, host))
    throw new Error(`Unknown seed node: ${host}`);
  return nameSeedProfile(host);
}

function readNodes(json: unknown, seed: URL): ServiceNodeFromSeed[] {
  const parsed = safeParseWithSchema(ServiceNodesResponseSchema, json);
  if (!parsed.success) throw new Error(`getSnodesFromSeedUrl: json.result is empty from ${seed}`);
  const nodes = parsed.data.result.service_node_states;
  // The schema has already removed nodes without an IP address, so a list that was not empty when
  // sent can be empty here.
  if (nodes.length === 0) throw new Error(`Did not get a single valid snode from ${seed}`);
  if (getFeatureFlag('debugForceSeedNodeFailure')) {
    throw new Error(`Faked failure from seed node ${seed}`);
  }
  return nodes;
}
