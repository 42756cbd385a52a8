/**
 * Chooses the guards: the first nodes of the onion paths, and the only ones that see our IP address. They are
 * stored and used again after a restart, so that few nodes ever see it.
 */
import shuffle from 'lodash/shuffle.js';
import { Data } from '../../data/data';
import { snodeHttpsAgent } from '../../shared/tls_profile_names';
import { log } from '../../util/logger';
import { AbortError } from '../../util/retry';
import { ed25519Str, toHex } from '../../util/string';
import {
  FetchDestination,
  insecureNodeFetch,
  NodeFetchErrorCode,
  nodeRequestHeaders,
  setIsOnlineIfDifferent,
} from '../insecure_node_fetch';
import { ERROR_CODE_NO_CONNECT } from '../network_errors';
import { networkTimings } from '../network_timings';
import {
  fetchFromSeedWithRetriesAndWriteToDb,
  getPoolInMemory,
  getSnodePoolFromDBOrFetchFromSeed,
} from '../nodes/pool';
import type { Snode } from '../nodes/snode';
import { SnodePoolConstants } from '../nodes/snode_pool_constants';
import { desiredGuardCount } from './path_constants';

const MOST_ATTEMPTS = 6;
/**
 * If this many nodes in a row do not answer, they may have moved to new addresses. The seed node is then
 * asked for a new list.
 */
const LOST_UNTIL_SEED_IS_ASKED = 4;

/**
 * Read the global variable `isOnline` of the main window instead of asking the browser. It stays true during
 * short outages, and developers can change it.
 */
const page = globalThis as { isOnline?: boolean };

let guardNodes: Snode[] = [];

/**
 * Returns our guards. After a start, these are the stored ones that are still in the list of service nodes.
 * Selects new ones if there are too few.
 */
export async function getGuardNodeOrSelectNewOnes(): Promise<Snode[]> {
  if (guardNodes.length === 0) guardNodes = await loadGuards();
  if (guardNodes.length < desiredGuardCount) {
    const start = performance.now();
    await selectGuardNodes();
    log.info(`[onionPaths] selecting guard nodes took ${Math.round(performance.now() - start)}ms`);
  }
  return guardNodes;
}

export async function selectGuardNodes(): Promise<Snode[]> {
  const pool = await getSnodePoolFromDBOrFetchFromSeed();
  log.info(`[onionPaths] selecting guard nodes from a pool of ${pool.length}`);
  if (pool.length < SnodePoolConstants.minSnodePoolCount) {
    throw logged(`Could not select guard nodes. Not enough nodes in the pool: ${pool.length}`);
  }
  let candidates = shuffle(pool);
  const tried: Snode[] = [];
  const selected: Snode[] = [];
  let lostInARow = 0;
  for (let attempts = 0; selected.length < desiredGuardCount; attempts++) {
    if (page.isOnline === false) throw logged('selectedGuardNodes: offline');
    if (attempts >= MOST_ATTEMPTS) {
      throw logged(`selectGuardNodes stopping after attempts: ${attempts}`);
    }
    const tested = candidates.splice(0, desiredGuardCount);
    const results = await Promise.allSettled(tested.map(testGuardNode));
    const passed = tested.filter((_, i) => hasPassed(results[i]));
    tried.push(...tested);
    selected.push(...passed);
    lostInARow = passed.length > 0 ? 0 : lostInARow + tested.length;
    // If so many nodes don't answer, we are probably offline. This ends when a node or the seed node answers.
    if (lostInARow >= LOST_UNTIL_SEED_IS_ASKED) setIsOnlineIfDifferent(false);
    if (lostInARow === LOST_UNTIL_SEED_IS_ASKED) {
      await fetchFromSeedWithRetriesAndWriteToDb();
      candidates = shuffle(getPoolInMemory()).filter(node => !tried.some(isAtSamePlace(node)));
    }
  }
  await saveGuards(selected.slice(0, desiredGuardCount));
  return guardNodes;
}

export async function dropGuard(ed25519Key: string): Promise<void> {
  await saveGuards(guardNodes.filter(({ pubkey_ed25519 }) => pubkey_ed25519 !== ed25519Key));
}

/**
 * Returns true if the node answers. We ask it directly, so it sees our IP address. The request therefore
 * contains a random account id: with our own, the node could link our account to our address.
 */
export async function testGuardNode(node: Snode): Promise<boolean> {
  const shortKey = ed25519Str(node.pubkey_ed25519);
  log.info(`[onionPaths] testing ${shortKey} as a guard node`);
  const pubkey = `05${toHex(crypto.getRandomValues(new Uint8Array(32)))}`;
  try {
    const answer = await insecureNodeFetch({
      url: `https://${node.ip}:${node.port}/storage_rpc/v1`,
      fetchOptions: {
        method: 'POST',
        body: JSON.stringify({ jsonrpc: '2.0', method: 'get_swarm', params: { pubkey } }),
        headers: { 'Content-Type': 'application/json', ...nodeRequestHeaders },
        timeoutMs: networkTimings.guardTestTimeout,
        tlsProfile: snodeHttpsAgent,
      },
      destination: FetchDestination.SERVICE_NODE,
      caller: 'testGuardNode',
    });
    // Read the body even if it is not needed, so that the connection can be used again.
    await answer.bytes();
    if (!answer.ok) log.info(`[onionPaths] Node failed the guard test: ${shortKey}`);
    return answer.ok;
  } catch (error) {
    const { code, message } = error as { code?: unknown; message: string };
    if (code === NodeFetchErrorCode.ENETUNREACH) {
      log.warn(`[onionPaths] no network on the test of ${shortKey}`);
      throw new AbortError(ERROR_CODE_NO_CONNECT);
    }
    log.warn(`[onionPaths] the test of ${shortKey} failed: ${message}`);
    return false;
  }
}

async function loadGuards(): Promise<Snode[]> {
  const stored = new Set((await Data.getGuardNodes()).map(({ ed25519PubKey }) => ed25519PubKey));
  if (stored.size === 0) {
    log.info('[onionPaths] no stored guard nodes; new ones will be selected');
    return [];
  }
  const pool = await getSnodePoolFromDBOrFetchFromSeed();
  const guards = pool.filter(({ pubkey_ed25519 }) => stored.has(pubkey_ed25519));
  if (guards.length < stored.size) {
    log.info(`[onionPaths] ${guards.length} of ${stored.size} stored guard nodes are left`);
  }
  return guards;
}

async function saveGuards(guards: Snode[]): Promise<void> {
  guardNodes = guards;
  await Data.updateGuardNodes(guards.map(({ pubkey_ed25519 }) => pubkey_ed25519));
}

function isAtSamePlace({ ip, port }: Snode): (other: Snode) => boolean {
  return other => other.ip === ip && other.port === port;
}

function hasPassed(result: PromiseSettledResult<boolean>): boolean {
  return result.status === 'fulfilled' && result.value;
}

function logged(message: string): Error {
  log.warn(`[onionPaths] ${message}`);
  return new Error(message);
}
