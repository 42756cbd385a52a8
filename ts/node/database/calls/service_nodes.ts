/** Stores guard nodes and the swarms of accounts and groups. */

import { log } from '../../../util/logger';
import { ed25519Str } from '../../../util/string';
import {
  analyzeQuery,
  arrayStrToJson,
  GUARD_NODE_TABLE,
  jsonToObject,
  NODES_FOR_PUBKEY_TABLE,
} from '../database_utility';
import { assertGlobalInstance } from '../sql_instance';

export function getGuardNodes(): Array<{ ed25519PubKey: string }> {
  // `updateGuardNodes` inserts the keys without an id, so sorting by id returns them in the order
  // in which they were passed.
  const query = `SELECT ed25519PubKey FROM ${GUARD_NODE_TABLE} ORDER BY id ASC`;
  return analyzeQuery(assertGlobalInstance(), query, {}).all<{ ed25519PubKey: string }>();
}

export function updateGuardNodes(ed25519Keys: string[]): void {
  const db = assertGlobalInstance();
  // If an insert fails, the deletion is undone as well and the old list stays. An empty list just
  // empties the table.
  db.transaction(() => {
    analyzeQuery(db, `DELETE FROM ${GUARD_NODE_TABLE}`, {}).run();
    const insert = `INSERT INTO ${GUARD_NODE_TABLE} (ed25519PubKey) VALUES ($ed25519PubKey)`;
    for (const ed25519PubKey of ed25519Keys) analyzeQuery(db, insert, { ed25519PubKey }).run();
  })();
}

export function getSwarmNodesForPubkey(pubkey: string): string[] {
  const query = `SELECT json FROM ${NODES_FOR_PUBKEY_TABLE} WHERE pubkey = $pubkey`;
  const row = analyzeQuery(assertGlobalInstance(), query, { pubkey }).get<{ json: string }>();
  // An unknown key gives the same result as a swarm that was stored empty.
  return row ? jsonToObject<string[]>(row.json) : [];
}

export function updateSwarmNodesForPubkey(pubkey: string, ed25519Keys: string[]): void {
  // Replaces the whole list of the key. Nothing is merged with the nodes stored before.
  const query = `INSERT OR REPLACE INTO ${NODES_FOR_PUBKEY_TABLE} (pubkey, json) VALUES ($pubkey, $json)`;
  const json = arrayStrToJson(ed25519Keys);
  analyzeQuery(assertGlobalInstance(), query, { pubkey, json }).run();
}

/** Removes nodes from all swarms once they have left the network. */
export function clearOutAllSnodesNotInPool(poolEd25519Keys: string[]): void {
  const pool = new Set(poolEd25519Keys);
  const query = `SELECT pubkey, json FROM ${NODES_FOR_PUBKEY_TABLE}`;
  // Loads all rows before the loop, because the loop writes to the same table.
  const swarms = analyzeQuery(assertGlobalInstance(), query, {}).all<{
    pubkey: string;
    json: string;
  }>();
  for (const { pubkey, json } of swarms) {
    const nodes = readNodes(pubkey, json);
    // A damaged row is left as it is, so that the other swarms are still processed.
    if (!nodes) continue;
    // Also drops duplicates: with a pool of a and b, the swarm a, a, b becomes a, b. As nodes are
    // only ever taken out, an equal length means that nothing changed, and the write can be
    // skipped.
    const kept = [...new Set(nodes)].filter(node => pool.has(node));
    if (kept.length === nodes.length) continue;
    log.info(
      `clearOutAllSnodesNotInPool: updating swarm of ${ed25519Str(pubkey)} to ${kept.map(ed25519Str)}`,
    );
    // The list may be empty now. The row is kept anyway.
    updateSwarmNodesForPubkey(pubkey, kept);
  }
}

/**
 * Returns null for invalid JSON and for valid JSON that is not a list. The type of the entries is
 * not checked.
 */
function readNodes(pubkey: string, json: string): string[] | null {
  try {
    const nodes: unknown = JSON.parse(json);
    return Array.isArray(nodes) ? nodes : null;
  } catch {
    log.warn(
      `Failed to parse swarm while iterating in clearOutAllSnodesNotInPool for pk: ${ed25519Str(pubkey)}`,
    );
    return null;
  }
}
