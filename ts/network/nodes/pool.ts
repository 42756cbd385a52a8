/** The pool of known service nodes, in memory and in the database. */
import sample from 'lodash/sample.js';
import { Data } from '../../data/data';
import { getFeatureFlag } from '../../util/feature_flags';
import { logDebugWithCat } from '../../util/log_with_category';
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import { getSeedNodeList, isSingleHostNetwork } from '../network_settings';
import { resetPathFailureCount, resetSnodeFailureCount } from '../onions/failure_counts';
import { SeedNodeAPI } from '../seed_node/seed_node_api';
import type { Snode } from './snode';
import { SnodePoolConstants } from './snode_pool_constants';
import { getWeightedSingleSnodePerSubnet, subnetOfIp } from './subnets';

const { minSnodePoolCount } = SnodePoolConstants;

/** The list is replaced on each change, never changed in place. */
let pool: Snode[] = [];

export function getPoolInMemory(): Snode[] {
  return pool;
}

/**
 * Returns the pool. If it has too few nodes, first loads it from the database or from a seed node.
 * `extraCount` is how many nodes the caller needs beyond the usual minimum.
 */
export async function getSnodePoolFromDBOrFetchFromSeed(extraCount = 0): Promise<Snode[]> {
  const floor = minSnodePoolCount + extraCount;
  if (pool.length > floor) return pool;
  const stored = await readStoredPool();
  if (stored.length > floor) pool = stored;
  else await fetchFromSeedWithRetriesAndWriteToDb();
  return pool;
}

export async function getRandomSnodePool(): Promise<Snode[]> {
  if (pool.length <= minSnodePoolCount) await getSnodePoolFromDBOrFetchFromSeed();
  return pool;
}

/**
 * Loads a new pool from the seed nodes. If none answers, uses the list that was shipped with the application,
 * or keeps the old pool if there is no such list. Never rejects.
 */
export async function fetchFromSeedWithRetriesAndWriteToDb(): Promise<void> {
  const seeds = getSeedNodeList();
  if (seeds.length === 0) {
    log.error('[snodePool] fetchFromSeed: the list of seed nodes has not been loaded yet');
    return;
  }
  const start = performance.now();
  try {
    await replacePool(await SeedNodeAPI.fetchSnodePoolFromSeedNodeWithRetries(seeds));
    log.info(
      `[snodePool] fetchFromSeed took ${Math.round(performance.now() - start)}ms and gave ${pool.length} nodes`,
    );
  } catch (error) {
    log.error('[snodePool] fetchFromSeed failed:', (error as Error).message);
  }
}

export async function replacePool(newPool: Snode[]): Promise<void> {
  await savePool(newPool);
  resetPathFailureCount();
  resetSnodeFailureCount();
}

/**
 * Returns a random node. Excludes the given nodes and all others in their subnets. If all nodes share one
 * host, excludes only the given ones.
 */
export async function getRandomSnode({
  snodesToExclude = [],
}: {
  snodesToExclude?: Snode[];
} = {}): Promise<Snode> {
  const excludedCount = snodesToExclude.length;
  const required = minSnodePoolCount + excludedCount;
  if (pool.length < required) await getSnodePoolFromDBOrFetchFromSeed(excludedCount);
  if (pool.length < required) {
    const message = `getRandomSnode: failed to fetch snodes from seed. Current pool: ${pool.length}, requested count: ${required}`;
    log.warn(`[snodePool] ${message}`);
    throw new Error(message);
  }
  if (excludedCount === 0) return sample(pool)!;

  const allowed = leaveOut(pool, snodesToExclude);
  const weighted = getWeightedSingleSnodePerSubnet(allowed);
  const picked = sample(weighted);
  logDebugWithCat('[snodePool]', 'getRandomSnode', getFeatureFlag('debugSnodePool'), {
    pool: pool.map(describe),
    allowed: allowed.map(describe),
    weighted: weighted.map(describe),
    picked: picked && describe(picked),
  });
  if (!picked) throw new Error(`Not enough snodes with snodes to exclude length:${excludedCount}`);
  return picked;
}

export async function dropSnodeFromSnodePool(ed25519Key: string, reason: string): Promise<void> {
  const left = pool.filter(({ pubkey_ed25519 }) => pubkey_ed25519 !== ed25519Key);
  if (left.length === pool.length) return;
  log.warn(
    `[snodePool] dropping ${ed25519Str(ed25519Key)} from the pool because ${reason}; ${left.length} left`,
  );
  await savePool(left);
}

async function savePool(newPool: Snode[]): Promise<void> {
  pool = newPool;
  await Data.updateSnodePoolOnDb(JSON.stringify(newPool));
}

/**
 * Reads the pool from the database. Returns an empty list if it can't be parsed, so that a seed node is
 * asked.
 */
async function readStoredPool(): Promise<Snode[]> {
  try {
    return (await Data.getSnodePoolFromDb<Snode>()) ?? [];
  } catch (error) {
    if (!(error instanceof SyntaxError)) throw error;
    log.warn('[snodePool] the stored pool cannot be read');
    return [];
  }
}

function leaveOut(nodes: Snode[], excluded: Snode[]): Snode[] {
  const keys = new Set(excluded.map(({ pubkey_ed25519 }) => pubkey_ed25519));
  const subnets = new Set(isSingleHostNetwork() ? [] : excluded.map(({ ip }) => subnetOfIp(ip)));
  return nodes.filter(
    ({ pubkey_ed25519, ip }) => !keys.has(pubkey_ed25519) && !subnets.has(subnetOfIp(ip)),
  );
}

function describe({ ip, pubkey_ed25519 }: Snode) {
  return { ip, pubkey_ed25519 };
}
