/** The nodes that store the messages of each account or group, in memory and in the database. */
import { Data } from '../../data/data';
import { log } from '../../util/logger';
import { ed25519Str } from '../../util/string';
import type { Snode } from './snode';

const swarms = new Map<string, string[]>();

export async function getSwarmFromCacheOrDb(id: string): Promise<string[]> {
  const known = swarms.get(id);
  if (known) return known;
  const stored = await Data.getSwarmNodesForPubkey(id);
  swarms.set(id, stored);
  return stored;
}

/** Returns the number of nodes in a cached swarm, or null if it is not cached. */
export function getCachedSwarmSizeForPubkey(id: string): number | null {
  return swarms.get(id)?.length ?? null;
}

export async function updateSwarmFor(id: string, nodes: Snode[]): Promise<void> {
  await saveSwarm(
    id,
    nodes.map(({ pubkey_ed25519 }) => pubkey_ed25519),
  );
}

export async function dropSnodeFromSwarmIfNeeded(
  id: string,
  ed25519Key: string,
  reason: string,
): Promise<void> {
  log.warn(
    `[snodePool] dropping ${ed25519Str(ed25519Key)} from the swarm of ${ed25519Str(id)} because ${reason}`,
  );
  const swarm = await getSwarmFromCacheOrDb(id);
  if (!swarm.includes(ed25519Key)) return;
  await saveSwarm(
    id,
    swarm.filter(key => key !== ed25519Key),
  );
}

/** Removes nodes that have left the network from all swarms. */
export async function pruneSwarms(pool: Snode[]): Promise<void> {
  await Data.clearOutAllSnodesNotInPool(pool.map(({ pubkey_ed25519 }) => pubkey_ed25519));
  swarms.clear();
}

async function saveSwarm(id: string, ed25519Keys: string[]): Promise<void> {
  swarms.set(id, ed25519Keys);
  await Data.updateSwarmNodesForPubkey(id, ed25519Keys);
}
