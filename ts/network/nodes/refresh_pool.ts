/** Renews the pool by asking nodes for their own lists: only what all of them say is taken. */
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
/** With so few nodes, pruning would leave most swarms empty. */
const POOL_TOO_SMALL_FOR_PRUNING = 10;

export const ServiceNodesList = { getSnodePoolFromSnode, getSnodePoolFromSnodes };

/** Never fails. When the nodes do not agree, or on too little, the seed nodes are asked. */
export async function forceRefreshRandomSnodePool(): Promise<Snode[]> {
  const { minSnodePoolCountBeforeRefreshFromSnodes: fewest } = SnodePoolConstants;
  try {
    const known = await getSnodePoolFromDBOrFetchFromSeed();
    // the seed nodes have just been asked several times, in vain
    if (known.length === 0) return known;
    await retry(refreshOnce, {
      retries: RETRIES,
      minTimeout: networkTimings.poolRefreshRetryPause,
      factor: 1,
      onFailedAttempt: ({ error, attemptNumber, retriesLeft }) =>
        log.warn(
          `[snodePool] refresh attempt #${attemptNumber} failed. ${retriesLeft} retries left... Error: ${error.message}`,
        ),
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

/** The list as this node knows it; empty when its answer cannot be read. */
async function getSnodePoolFromSnode(targetNode: Snode): Promise<Snode[]> {
  const [result] = await BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
    unsignedSubRequests: [new GetServiceNodesSubRequest()],
    targetNode,
    timeoutMs: networkTimings.nodeRequestTimeout,
    associatedWith: null,
    method: 'batch',
    allow401s: false,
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
