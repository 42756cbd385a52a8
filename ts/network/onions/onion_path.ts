/** Chooses an onion path for each request, and drops paths that fail repeatedly. */
import sample from 'lodash/sample.js';
import { OnionPathEmptyError } from '../../util/errors';
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import { dropSnodeFromSnodePool } from '../nodes/pool';
import type { Snode } from '../nodes/snode';
import { incrementBadSnodeCountOrDrop } from './bad_nodes';
import { buildNewOnionPathsOneAtATime, getOnionPathMinTimeout } from './build_paths';
import { countFailure, pathFailureCount, resetPathFailureCount } from './failure_counts';
import {
  dropGuard,
  getGuardNodeOrSelectNewOnes,
  selectGuardNodes,
  testGuardNode,
} from './guard_nodes';
import { publishOnionPaths } from './network_status';
import { minimumGuardCount, pathFailureThreshold } from './path_constants';
import { dropSnodeFromPath, findPathWith, onionPaths } from './path_list';

export { onionPaths };

/** After a path has failed, other requests avoid it for this long, in milliseconds. */
const PAUSE_AFTER_FAILURE = 5000;

/** When each path has failed last, by the key of its guard. */
const failedAt = new Map<string, number>();

export const OnionPaths = {
  getOnionPath,
  buildNewOnionPathsOneAtATime,
  incrementBadPathCountOrDrop,
  dropSnodeFromPath,
  testGuardNode,
  selectGuardNodes,
  getGuardNodeOrSelectNewOnes,
  resetPathFailureCount,
  getOnionPathMinTimeout,
  getRandomEdgeSnode,
};

/**
 * Returns a path that does not contain `toExclude`, since no node may be both relay and target of a request.
 * Chooses randomly unless `pathNumber` is set. After a failure, prefers another path, since a retry would
 * otherwise often wait for the same hanging node again.
 */
async function getOnionPath({
  toExclude,
  pathNumber,
}: {
  toExclude?: Snode;
  pathNumber?: number;
} = {}): Promise<Snode[]> {
  if (onionPaths.length < minimumGuardCount) await buildNewOnionPathsOneAtATime();
  if (onionPaths.length < minimumGuardCount) {
    throw new OnionPathEmptyError(
      `Failed to build enough onion paths, current count: ${onionPaths.length}`,
    );
  }
  publishOnionPaths(onionPaths.map(path => path.map(({ ip }) => ({ ip }))));
  const paths = onionPaths.filter(nodes => !holds(nodes, toExclude));
  const path =
    pathNumber === undefined
      ? (sample(paths.filter(hasNotJustFailed)) ?? sample(paths))
      : paths[pathNumber % paths.length];
  if (!path) throw new OnionPathEmptyError();
  return path;
}

/**
 * Counts a failure of the path that contains this node. Any node of the path may be at fault, so each relay
 * gets a failure, too. After too many failures, drops the path and its guard.
 */
async function incrementBadPathCountOrDrop(ed25519Key: string, reason: string): Promise<void> {
  // First look for the path that has this node as its guard. The node may also be a relay in another path,
  // which has not failed.
  const path =
    onionPaths.find(([guard]) => guard.pubkey_ed25519 === ed25519Key) ?? findPathWith(ed25519Key);
  if (!path) {
    log.info(`[onionPaths] ${ed25519Str(ed25519Key)} is in no path; it failed because ${reason}`);
    await incrementBadSnodeCountOrDrop({ snodeEd25519: ed25519Key, reason });
    return;
  }
  const [{ pubkey_ed25519: guardKey }, ...relays] = path;
  const count = countFailure(pathFailureCount, guardKey);
  failedAt.set(guardKey, performance.now());
  log.info(
    `[onionPaths] failure ${count} of the path behind ${ed25519Str(guardKey)} because ${reason}`,
  );
  for (const { pubkey_ed25519: snodeEd25519 } of relays) {
    await incrementBadSnodeCountOrDrop({ snodeEd25519, reason });
  }
  if (count >= pathFailureThreshold) await dropPathStartingWithGuardNode(guardKey, reason);
}

async function dropPathStartingWithGuardNode(guardKey: string, reason: string): Promise<void> {
  await dropSnodeFromSnodePool(guardKey, reason);
  const kept = onionPaths.filter(([guard]) => guard.pubkey_ed25519 !== guardKey);
  if (kept.length === onionPaths.length) {
    log.warn(`[onionPaths] no path starts with ${ed25519Str(guardKey)}`);
  }
  onionPaths.splice(0, onionPaths.length, ...kept);
  await dropGuard(guardKey);
  pathFailureCount.set(guardKey, 0);
  await buildNewOnionPathsOneAtATime();
}

function getRandomEdgeSnode(nodes: Snode[]): Snode {
  const node = sample(nodes);
  if (!node) throw new Error('did not find a single snode which can be the edge');
  return node;
}

function hasNotJustFailed([guard]: Snode[]): boolean {
  const at = failedAt.get(guard.pubkey_ed25519) ?? -Infinity;
  return performance.now() - at > PAUSE_AFTER_FAILURE;
}

function holds(path: Snode[], node: Snode | undefined): boolean {
  return path.some(({ pubkey_ed25519 }) => pubkey_ed25519 === node?.pubkey_ed25519);
}
