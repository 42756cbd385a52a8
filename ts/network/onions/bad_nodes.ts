/**
 * Removes nodes that fail too often, or that other nodes cannot reach, from the pool, their swarm and the
 * paths.
 */
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import { dropSnodeFromSnodePool } from '../nodes/pool';
import { dropSnodeFromSwarmIfNeeded } from '../nodes/swarm_cache';
import { countFailure, snodeFailureCount } from './failure_counts';
import { dropSnodeFromPath } from './path_list';

const snodeFailureThreshold = 3;

interface BadSnode {
  snodeEd25519: string;
  /** The account or group whose swarm was asked, if any. */
  associatedWith?: string | null;
  reason: string;
}

export async function incrementBadSnodeCountOrDrop(bad: BadSnode): Promise<void> {
  const count = countFailure(snodeFailureCount, bad.snodeEd25519);
  const shortKey = ed25519Str(bad.snodeEd25519);
  if (count < snodeFailureThreshold) {
    log.warn(`Snode ${shortKey} has ${count} failures now: ${bad.reason}`);
    return;
  }
  const message = `Failure threshold reached for snode: ${shortKey}; dropping it.`;
  log.warn(message);
  await dropSnode({ ...bad, reason: `${message} (${bad.reason})` });
}

export async function dropSnode({ snodeEd25519, associatedWith, reason }: BadSnode): Promise<void> {
  if (associatedWith) await dropSnodeFromSwarmIfNeeded(associatedWith, snodeEd25519, reason);
  await dropSnodeFromSnodePool(snodeEd25519, reason);
  snodeFailureCount.set(snodeEd25519, 0);
  await dropSnodeFromPath(snodeEd25519, reason);
}
