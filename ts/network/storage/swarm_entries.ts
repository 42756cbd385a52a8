/**
 * Checks a swarm's answer to a request that changes or deletes messages. The answer has one entry for each
 * node, signed by that node, so that the node we ask cannot forge the results of the others.
 */

import { getSodiumRenderer } from '../../identity';
import { excerpt, log } from '../../util/logger';
import { safeParseWithSchema, z } from '../../util/schema_validation';
import { fromBase64ToArray, fromHexToArray } from '../../util/string';
import { SnodePool } from '../nodes/snode_pool';
import { toUtf8 } from './signature/signature_shared';

const hashes = z.array(z.string());
const failure = z.object({
  failed: z.literal(true),
  code: z.number().optional(),
  reason: z.string().optional(),
});
const deletion = z.object({
  failed: z.literal(false).optional(),
  /** The hashes of the deleted messages, grouped by namespace if everything was deleted. */
  deleted: z.union([hashes, z.record(z.string(), hashes)]),
  signature: z.string(),
});
const deletions = z
  .record(z.string(), z.union([failure, deletion]))
  .refine(swarm => Object.keys(swarm).length > 0);

export type SwarmDeletions = z.infer<typeof deletions>;

/**
 * Reads what each node of the swarm has answered to a request to delete messages. Returns undefined if the
 * answer has another format.
 */
export function readSwarmDeletions(swarm: unknown): SwarmDeletions | undefined {
  return safeParseWithSchema(deletions, swarm).data;
}

/**
 * Returns the keys of the nodes that have not done what we asked: their entry is missing, reports a failure
 * or has no valid signature. `writeSignedText` returns the text that a node must have signed after deleting
 * these messages. `what` names the request in log lines.
 */
export async function findFailedNodes(
  id: string,
  entries: SwarmDeletions,
  what: string,
  writeSignedText: (deletedHashes: string[]) => string,
): Promise<string[]> {
  const failedNodes: string[] = [];
  for (const nodeKey of await getKeysOfSwarm(id)) {
    const entry = Object.hasOwn(entries, nodeKey) ? entries[nodeKey] : { failed: true as const };
    if (entry.failed) {
      const why =
        entry.reason && entry.code ? ` due to error: ${excerpt(entry.reason)}: ${entry.code}` : '';
      log.warn(`Could not ${what}${why}`);
      failedNodes.push(nodeKey);
      continue;
    }
    const { deleted, signature } = entry;
    const deletedHashes = Array.isArray(deleted) ? deleted : Object.values(deleted).flat().sort();
    if (!(await isSignedByNode(nodeKey, writeSignedText(deletedHashes), signature))) {
      failedNodes.push(nodeKey);
    }
  }
  return failedNodes;
}

export async function getKeysOfSwarm(id: string): Promise<string[]> {
  return (await SnodePool.getSwarmFor(id)).map(({ pubkey_ed25519 }) => pubkey_ed25519);
}

/** Returns true if the node has signed this text. Returns false for malformed keys and signatures. */
export async function isSignedByNode(nodeKey: string, text: string, signature: string) {
  const sodium = await getSodiumRenderer();
  try {
    return sodium.crypto_sign_verify_detached(
      fromBase64ToArray(signature),
      toUtf8(text),
      fromHexToArray(nodeKey),
    );
  } catch (error) {
    log.warn('the signature of a node cannot be checked:', (error as Error).message);
    return false;
  }
}
