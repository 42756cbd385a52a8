/** Refreshes the pool: asks several nodes for their lists and keeps the nodes that are in all of them. */
import sampleSize from 'lodash/sampleSize.js';
import { log } from '../../util/logger';
import { retry } from '../../util/retry';
import { DudizUZ, isSingleHostNetwork } from '../network_settings';
import { networkTimings } from '../network_timings';
import { BatchRequests } from '../storage/batch_requests';
import { GetServiceNodesSubRequest } from '../storage/sub_requests/network';
import { findCommonNodes } from './common_nodes';
import {
  fetchFromSeedWithRetriesAndWriteToDb,
  getPoolInMemory,
  getSnodePoolFromDBOrFetchFromSeed,
  replacePool,
} from './pool';
import type { Snode } from './snode';
import { SnodePoolConstants } from './snode_pool_constants';
import { pruneSwarms } from './swarm_cache';

const RETRIES = 3;
const ASKED_NODES = 3;
/**
 * Nodes are only removed from the cached swarms if the pool has more than this many nodes. With a smaller
 * pool, most swarms would become empty.
 */
const POOL_TOO_SMALL_FOR_PRUNING = 10;

export const ServiceNodesList = { getSnodePoolFromSnode, getSnodePoolFromSnodes };

/**
 * Refreshes the pool from the lists of several nodes, and returns it. If these lists have too few nodes in
 * common, asks the seed nodes instead.
 */
export async function forceRefreshRandomSnodePool(): Promise<Snode[]> {
  const { minSnodePoolCountBeforeRefreshFromSnodes: fewest } = SnodePoolConstants;
  try {
    const known = await getSnodePoolFromDBOrFetchFromSeed();
    // Don't ask the seed nodes again: the line above has just done that without success.
    if (known.length === 0) return known;
    await retry(refreshOnce, {
      name: '[snodePool] refresh',
      retries: RETRIES,
      minTimeout: networkTimings.poolRefreshRetryPause,
      factor: 1,
    });
    const { length } = getPoolInMemory();
    if (length < fewest) throw new Error(`${length} nodes are too few`);
  } catch (error) {
    log.warn(`[snodePool] asking the seed nodes because ${(error as Error).message}`);
    await fetchFromSeedWithRetriesAndWriteToDb();
  }
  return getPoolInMemory();
}

async function refreshOnce(): Promise<void> {
  const agreed = await getSnodePoolFromSnodes();
  log.info(`[snodePool] nodes agreed on a pool of ${agreed.length}`);
  await replacePool(agreed);
  if (agreed.length > POOL_TOO_SMALL_FOR_PRUNING) await pruneSwarms(agreed);
}

async function getSnodePoolFromSnodes(): Promise<Snode[]> {
  const pool = await getSnodePoolFromDBOrFetchFromSeed();
  if (pool.length <= SnodePoolConstants.minSnodePoolCount) {
    throw new Error(
      `The pool of ${pool.length} nodes is too small to be refreshed, even after asking the seed nodes`,
    );
  }
  const lists = await Promise.all(sampleSize(pool, ASKED_NODES).map(getSnodePoolFromSnode));
  const agreed = findCommonNodes(lists, ASKED_NODES);
  const required = isSingleHostNetwork()
    ? DudizUZ.SNODE_AGREEMENT
    : SnodePoolConstants.requiredSnodesForAgreement;
  if (agreed.length < required) {
    throw new Error(`Inconsistent snode pools. We did not get at least ${required} in common`);
  }
  return agreed;
}

/** Asks a node for its list of all service nodes. Returns an empty list if the answer cannot be read. */
async function getSnodePoolFromSnode(targetNode: Snode): Promise<Snode[]> {
  const [result] = await BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
    unsignedSubRequests: [new GetServiceNodesSubRequest()],
    targetNode,
    timeoutMs: networkTimings.nodeRequestTimeout,
    associatedWith: null,
    method: 'batch',
  });
  if (result?.code !== 200) throw new Error('Invalid result');
  try {
    return readNodes(result.body);
  } catch (error) {
    log.error(`[snodePool] a node list cannot be read: ${(error as Error).message}`);
    return [];
  }
}

function readNodes(body: Record<string, unknown>): Snode[] {
  const { service_node_states: states } = body.result as {
    service_node_states: Array<
      Omit<Snode, 'ip' | 'port'> & { public_ip: string; storage_port: number }
    >;
  };
  return states
    .filter(({ public_ip }) => public_ip && public_ip !== '0.0.0.0')
    .map(({ public_ip, storage_port, pubkey_x25519, pubkey_ed25519 }) => ({
      ip: public_ip,
      port: storage_port,
      pubkey_x25519,
      pubkey_ed25519,
    }));
}
