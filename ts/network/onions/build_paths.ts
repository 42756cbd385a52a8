/** Builds the onion paths: a guard and two relays each. No node is used twice. */
import sample from 'lodash/sample.js';
import shuffle from 'lodash/shuffle.js';
import { getFeatureFlag } from '../../util/feature_flags';
import { logDebugWithCat } from '../../util/log_with_category';
import { log } from '../../util/logger';
import {
  allowOnlyOneAtATime,
  hasAlreadyOneAtaTimeMatching,
  sleepFor,
  timeout,
} from '../../util/promise';
import { retry } from '../../util/retry';
import { ed25519Str } from '../../util/string';
import { isSingleHostNetwork } from '../network_settings';
import { networkTimings } from '../network_timings';
import { getSnodePoolFromDBOrFetchFromSeed } from '../nodes/pool';
import type { Snode } from '../nodes/snode';
import { SnodePoolConstants } from '../nodes/snode_pool_constants';
import { getWeightedSingleSnodePerSubnet } from '../nodes/subnets';
import { getGuardNodeOrSelectNewOnes } from './guard_nodes';
import { watchForOutage } from './network_status';
import { ONION_REQUEST_HOPS } from './path_constants';
import { onionPaths } from './path_list';

const NAME = 'buildNewOnionPaths';
const RETRIES = 3;
const RELAYS = ONION_REQUEST_HOPS - 1;

/**
 * When the running build began, on the `performance.now()` clock. Callers that join a build share
 * its deadline through this value.
 */
let startedAt = 0;

export function getOnionPathMinTimeout(): number {
  return networkTimings.pathBuildRetryPause;
}

/**
 * Builds new paths, or waits for a build that is already running. Without a network, stops waiting long
 * before the build fails. Never rejects: callers check `onionPaths` afterwards.
 */
export async function buildNewOnionPathsOneAtATime(): Promise<void> {
  // Check this before the next line registers the build. Afterwards a build would already be found
  // under this name, and the start time would never be set.
  if (!hasAlreadyOneAtaTimeMatching(NAME)) startedAt = performance.now();
  const build = allowOnlyOneAtATime(NAME, buildNewOnionPathsWorker);
  const isNetworkGone = watchForOutage();
  let isWaiting = true;
  // Looks for an outage after each pause, until `finally` ends the loop. If it throws after the
  // race is decided, `Promise.race` has already handled the rejection.
  const throwWhenOffline = async () => {
    while (isWaiting) {
      await sleepFor(networkTimings.offlinePatience);
      if (isNetworkGone()) throw new Error('there is no network');
    }
  };
  try {
    const patience = startedAt + networkTimings.pathBuildPatience - performance.now();
    // Wait at least this long, even if the build began long ago: the network may have just returned.
    const atLeast = networkTimings.offlinePatience;
    // With a patience of 60 s, a caller that joins after 50 s waits 10 s more, or
    // `offlinePatience` if that is longer. Giving up ends only the waiting; the build itself runs
    // on.
    await timeout(Promise.race([build, throwWhenOffline()]), Math.max(patience, atLeast));
  } catch (error) {
    // Swallows the error to keep the promise from rejecting, so a caller learns of the failure
    // only from `onionPaths`.
    log.error(`[onionPaths] buildNewOnionPathsWorker failed with ${(error as Error).message}`);
  } finally {
    isWaiting = false;
  }
}

function buildNewOnionPathsWorker(): Promise<void> {
  // A factor of 1 keeps the pause between attempts constant.
  return retry(buildOnce, {
    name: '[onionPaths] build',
    retries: RETRIES,
    minTimeout: getOnionPathMinTimeout(),
    factor: 1,
  });
}

async function buildOnce(): Promise<void> {
  const before = await getSnodePoolFromDBOrFetchFromSeed();
  if (before.length <= SnodePoolConstants.minSnodePoolCount) {
    throw new Error(`Cannot rebuild path as we do not have enough snodes: ${before.length}`);
  }
  const guards = shuffle(await getGuardNodeOrSelectNewOnes());
  // Choosing guards takes time and may change the pool, so read and check it again.
  const pool = await getSnodePoolFromDBOrFetchFromSeed();
  if (pool.length <= SnodePoolConstants.minSnodePoolCount) {
    throw new Error('Too few nodes to build an onion path. Even after fetching from seed.');
  }
  // No `await` from here on, so that no other code sees an incomplete list of paths.
  const entries = isSingleHostNetwork() ? pool : getWeightedSingleSnodePerSubnet(pool);
  // Excludes all guards, even those that get no path below, so no guard can also serve as a relay.
  const guardKeys = new Set(guards.map(({ pubkey_ed25519 }) => pubkey_ed25519));
  let relays = entries.filter(({ pubkey_ed25519 }) => !guardKeys.has(pubkey_ed25519));
  // Each path uses up one guard and `RELAYS` relays. With two relays per path, 3 guards and 5
  // entries give min(3, 2.5), rounded down to 2 paths.
  const pathCount = Math.floor(Math.min(guards.length, relays.length / RELAYS));

  // Empties the array in place, because other modules hold a reference to this same array.
  onionPaths.length = 0;
  for (const guard of guards.slice(0, pathCount)) {
    const path = [guard];
    while (path.length < ONION_REQUEST_HOPS) {
      const relay = sample(relays);
      if (!relay) throw new Error('no more snode found for path building');
      // Compares keys to remove all copies of the relay, since the weighted list repeats a node
      // once for each member of its subnet.
      relays = relays.filter(({ pubkey_ed25519 }) => pubkey_ed25519 !== relay.pubkey_ed25519);
      path.push(relay);
    }
    onionPaths.push(path);
  }
  log.info(`[onionPaths] built ${onionPaths.length} onion paths`);
  // Logs shortened keys, and only if the feature flag is on.
  logDebugWithCat('[onionPaths]', 'build', getFeatureFlag('debugOnionPaths'), {
    entries: entries.map(shorten),
    paths: onionPaths.map(path => path.map(shorten)),
  });
}

function shorten({ pubkey_ed25519 }: Snode): string {
  return ed25519Str(pubkey_ed25519);
}
