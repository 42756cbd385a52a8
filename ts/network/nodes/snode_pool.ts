/** The known service nodes, and which of them store the messages of an account or group. */
import sample from 'lodash/sample.js';
import shuffle from 'lodash/shuffle.js';
import { log } from '../../util/logger';
import { allowOnlyOneAtATime } from '../../util/promise';
import { ed25519Str } from '../../util/string';
import { requestSnodesForPubkeyFromNetwork } from './fetch_swarm';
import {
  dropSnodeFromSnodePool,
  fetchFromSeedWithRetriesAndWriteToDb,
  getPoolInMemory,
  getRandomSnode,
  getRandomSnodePool,
  getSnodePoolFromDBOrFetchFromSeed,
} from './pool';
import { forceRefreshRandomSnodePool } from './refresh_pool';
import type { Snode } from './snode';
import { SnodePoolConstants } from './snode_pool_constants';
import { getWeightedSingleSnodePerSubnet } from './subnets';
import {
  dropSnodeFromSwarmIfNeeded,
  getCachedSwarmSizeForPubkey,
  getSwarmFromCacheOrDb,
  updateSwarmFor,
} from './swarm_cache';

/**
 * The functions for nodes and swarms. Modules in `onions/` import the functions directly, because this module
 * itself depends on `onions/`.
 */
export const SnodePool = {
  getSnodePoolFromDBOrFetchFromSeed,
  getRandomSnodePool,
  fetchFromSeedWithRetriesAndWriteToDb,
  forceRefreshRandomSnodePool,
  getRandomSnode,
  getWeightedSingleSnodePerSubnet,
  dropSnodeFromSnodePool,
  getSwarmFor,
  getNodeFromSwarmOrThrow,
  getFreshSwarmFor,
  updateSwarmFor,
  getSwarmFromCacheOrDb,
  getCachedSwarmSizeForPubkey,
  dropSnodeFromSwarmIfNeeded,
};

/**
 * Returns the nodes of a swarm. Uses the cached ones as long as enough of them are in the pool, and otherwise
 * looks the swarm up again.
 */
async function getSwarmFor(id: string): Promise<Snode[]> {
  const keys = new Set(await getSwarmFromCacheOrDb(id));
  const nodes = getPoolInMemory().filter(({ pubkey_ed25519 }) => keys.has(pubkey_ed25519));
  return nodes.length >= SnodePoolConstants.minSwarmSnodeCount ? nodes : getFreshSwarmFor(id);
}

/** Returns a random node of the swarm, if possible one that is not in `asked`. */
async function getNodeFromSwarmOrThrow(id: string, asked?: ReadonlySet<string>): Promise<Snode> {
  const swarm = await getSwarmFor(id);
  const others = swarm.filter(({ pubkey_ed25519 }) => !asked?.has(pubkey_ed25519));
  const node = sample(others) ?? sample(swarm);
  if (!node) {
    log.warn(`[snodePool] the swarm of ${ed25519Str(id)} has no nodes`);
    throw new Error('getNodeFromSwarmOrThrow: could not get one random node');
  }
  return node;
}

function getFreshSwarmFor(id: string): Promise<Snode[]> {
  return allowOnlyOneAtATime(`getFreshSwarmFor ${id}`, async () => {
    const swarm = shuffle(await requestSnodesForPubkeyFromNetwork(id));
    // After a failed lookup, keep the nodes that are known.
    if (swarm.length > 0) await updateSwarmFor(id, swarm);
    return swarm;
  });
}
