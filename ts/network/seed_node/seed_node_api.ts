/** Loads the list of service nodes from the seed nodes. */
import shuffle from 'lodash/shuffle.js';
import { log } from '../../util/logger';
import { allowOnlyOneAtATime } from '../../util/promise';
import { networkTimings } from '../network_timings';
import type { Snode } from '../nodes/snode';
import { retryWhileOnline } from '../retry_while_online';
import { loadSnodePoolFromAsset } from './build_time_list';
import type { ServiceNodeFromSeed } from './seed_node_schemas';
import { getSnodesFromSeedUrl } from './seed_request';

/**
 * Each attempt asks all seed nodes at once and then tries the shipped list, so an attempt fails
 * only if both sources do.
 */
const RETRIES = 3;

/**
 * The functions below call each other directly, so replacing a member of this object does not
 * change what `fetchList` runs.
 */
export const SeedNodeAPI = {
  fetchSnodePoolFromSeedNodeWithRetries,
  fetchSnodePoolFromSeedNodeRetryable,
  getMinTimeout,
};

/** Fetches the list of nodes, and returns it in random order. */
async function fetchSnodePoolFromSeedNodeWithRetries(seedUrls: string[]): Promise<Snode[]> {
  try {
    const nodes = await allowOnlyOneAtATime('getSnodeListFromSeednode', () => fetchList(seedUrls));
    // Drops `requested_unlock_height`, which the pool does not keep.
    return shuffle(nodes).map(node => ({
      ip: node.public_ip,
      port: node.storage_port,
      pubkey_x25519: node.pubkey_x25519,
      pubkey_ed25519: node.pubkey_ed25519,
    }));
  } catch (error) {
    log.warn('fetchSnodePoolFromSeedNodeWithRetries failed:', (error as Error).message);
    // Callers get the same message for every failure, including an empty list of URLs. The cause
    // is only in the log.
    throw new Error('Failed to contact seed node');
  }
}

function fetchList(seedUrls: string[]): Promise<ServiceNodeFromSeed[]> {
  // Checked before the retries start, because a further attempt could not help.
  if (seedUrls.length === 0) throw new Error('getSnodeListFromSeednode - seedNodes are empty');
  return retryWhileOnline(() => fetchSnodePoolFromSeedNodeRetryable(seedUrls), {
    name: 'fetchSnodePoolFromSeedNodeRetryable',
    retries: RETRIES,
    minTimeout: getMinTimeout(),
  });
}

/**
 * Asks all seed nodes, and returns the first valid list. If there is none, returns the list shipped with the
 * application.
 */
async function fetchSnodePoolFromSeedNodeRetryable(
  seedUrls: string[],
): Promise<ServiceNodeFromSeed[]> {
  // Without this check, `Promise.any` would reject for the empty array, and the shipped list would
  // hide the mistake.
  if (seedUrls.length === 0) {
    throw new Error('fetchSnodePoolFromSeedNodeRetryable: Seed nodes are empty');
  }
  try {
    // Parsing is inside the `try`, so a malformed URL also leads to the shipped list, before any
    // seed node is asked.
    const urls = seedUrls.map(url => new URL(url));
    return await Promise.any(urls.map(getSnodesFromSeedUrl));
  } catch {
    log.warn('failed to fetch from seed nodes. Falling back to embedded list from assets');
  }
  // Outside the `try`, so that an error here reaches `retryWhileOnline`.
  const nodes = await loadSnodePoolFromAsset();
  if (nodes.length === 0) {
    throw new Error('Failed to fetch from seed nodes and embedded list from assets');
  }
  return nodes;
}

function getMinTimeout(): number {
  return networkTimings.seedRetryPause;
}
