/** Sets when our swarm deletes messages. */
import chunk from 'lodash/chunk.js';
import { getOurPubKeyStrFromStorage } from '../../data/storage';
import { excerpt, log } from '../../util/logger';
import { safeParseWithSchema, z } from '../../util/schema_validation';
import { ed25519Str } from '../../util/string';
import type { Snode } from '../nodes/snode';
import { askSwarm } from './ask_swarm';
import { BatchRequests } from './batch_requests';
import { NetworkTime } from './network_time';
import type { ExpiryChange, ShortenOrExtend } from './signature/snode_signature';
import { UpdateExpiryOnNodeUserSubRequest } from './sub_requests/expire';
import { MAX_SUBREQUESTS_COUNT } from './sub_requests/snode_api_sub_request';
import { getKeysOfSwarm, isSignedByNode } from './swarm_entries';

/** A message that expires some time after it was read. */
interface ExpiringDetails {
  messageHash: string;
  expireTimerMs: number;
  readAt: number;
}

interface UpdatedExpiry {
  messageHash: string;
  updatedExpiryMs: number;
}

const EXPIRE_TIMEOUT = 10_000;
const FEWEST_WITNESSES = 2;
/** Stands for the expiry of a message that a node does not have. */
const GONE = Number.NEGATIVE_INFINITY;

const expireEntry = z.object({
  /** The hashes of the messages whose expiry was changed to `expiry`. */
  updated: z.array(z.string()),
  expiry: z.number().positive(),
  /** The expiry of the other messages, by hash. The request did not change it. */
  unchanged: z.record(z.string(), z.number()).default({}),
  signature: z.string().min(1),
});
type ExpireEntry = z.infer<typeof expireEntry>;

/**
 * Changes when messages expire, and returns the new times. For messages that the swarm no longer has, returns
 * the current time. Leaves out messages whose request failed.
 */
export async function expireMessagesOnSnode(
  expiringDetails: ExpiringDetails[],
  { shortenOrExtend }: { shortenOrExtend: ShortenOrExtend },
): Promise<UpdatedExpiry[]> {
  const ourPubKey = getOurPubKeyStrFromStorage();
  if (!ourPubKey) throw new Error('[expireMessagesOnSnode] No pubkey found');
  const requests = [...groupByExpiry(expiringDetails)].map(
    ([expiryMs, messagesHashes]) =>
      new UpdateExpiryOnNodeUserSubRequest({ expiryMs, messagesHashes, shortenOrExtend }),
  );
  if (requests.length === 0) throw new Error('Failed to build expire request');
  const calls = chunk(requests, MAX_SUBREQUESTS_COUNT).map(requestsOfCall =>
    askSwarm(ourPubKey, '[expireMessagesOnSnode] expire messages', node =>
      updateExpiryOnNodesNoRetries(node, ourPubKey, requestsOfCall),
    ),
  );
  const outcomes = await Promise.allSettled(calls);
  return outcomes.flatMap(outcome => (outcome.status === 'fulfilled' ? outcome.value : []));
}

/**
 * Returns the hashes of the messages by their new expiry. If a hash has several entries, uses the first one.
 */
function groupByExpiry(expiringDetails: ExpiringDetails[]): Map<number, string[]> {
  const known = new Set<string>();
  const byExpiry = new Map<number, string[]>();
  for (const { messageHash, expireTimerMs, readAt } of expiringDetails) {
    if (known.has(messageHash)) continue;
    known.add(messageHash);
    const expiryMs = readAt + expireTimerMs;
    const hashes = byExpiry.get(expiryMs);
    if (hashes) hashes.push(messageHash);
    else byExpiry.set(expiryMs, [messageHash]);
  }
  return byExpiry;
}

async function updateExpiryOnNodesNoRetries(
  targetNode: Snode,
  ourPubKey: string,
  requests: UpdateExpiryOnNodeUserSubRequest[],
): Promise<UpdatedExpiry[]> {
  const results = await BatchRequests.doUnsignedSnodeBatchRequestNoRetries({
    unsignedSubRequests: requests,
    targetNode,
    associatedWith: ourPubKey,
    method: 'batch',
    timeoutMs: EXPIRE_TIMEOUT,
  });
  if (results.length !== requests.length) {
    const message = `There was an issue with the results. updateExpiryOnNodes ${targetNode.ip}:${targetNode.port}`;
    log.error(
      `${message}. expected length or results ${requests.length} but got ${results.length}`,
    );
    throw new Error(message);
  }
  if (results[0].code !== 200) throw new Error(`result is not 200 but ${results[0].code}`);
  const expiries = await Promise.all(
    requests.map(({ change }, index) =>
      readExpiries(ourPubKey, targetNode, results[index].body.swarm, change),
    ),
  );
  return expiries.flat();
}

/**
 * Reads the new expiry of each message. If the nodes disagree, the latest time counts, so that a single node
 * cannot make a message disappear early. Treats a message as deleted only if several nodes have answered and
 * none of them has it.
 */
async function readExpiries(
  ourPubKey: string,
  targetNode: Snode,
  swarm: unknown,
  { messagesHashes, expiryMs, shortenOrExtend }: ExpiryChange,
): Promise<UpdatedExpiry[]> {
  const entries = await processExpireRequestResponse(ourPubKey, targetNode, swarm, messagesHashes);
  const now = NetworkTime.now();
  return messagesHashes.map(messageHash => {
    const latest = Math.max(...entries.map(entry => readExpiry(entry, messageHash)));
    if (latest < expiryMs && entries.length < FEWEST_WITNESSES) {
      throw new Error('one node alone cannot say that a message is gone or expires early');
    }
    if (latest === GONE) {
      log.debug('the swarm no longer has this message, so it counts as expired now:', messageHash);
      return { messageHash, updatedExpiryMs: now };
    }
    const isTooLate = shortenOrExtend === 'shorten' && latest > expiryMs;
    return { messageHash, updatedExpiryMs: isTooLate ? expiryMs : latest };
  });
}

function readExpiry({ updated, unchanged, expiry }: ExpireEntry, messageHash: string): number {
  if (Object.hasOwn(unchanged, messageHash)) return unchanged[messageHash];
  return updated.includes(messageHash) ? expiry : GONE;
}

/** Returns the new times of expiry that nodes of our swarm have signed. Throws if no node has signed any. */
async function processExpireRequestResponse(
  ourPubKey: string,
  targetNode: Snode,
  swarm: unknown,
  messagesHashes: string[],
): Promise<ExpireEntry[]> {
  const label = '[processExpireRequestResponse]';
  const target = ed25519Str(targetNode.pubkey_ed25519);
  const accepted: ExpireEntry[] = [];
  const members = await getKeysOfSwarm(ourPubKey);
  for (const [nodeKey, given] of Object.entries(swarm ?? {})) {
    if (!members.includes(nodeKey)) continue;
    const entry = safeParseWithSchema(expireEntry, given).data;
    if (given?.failed || !entry) {
      log.warn(
        `${label} Swarm result failure on ${target} for nodeKey ${ed25519Str(nodeKey)}`,
        excerpt(given),
      );
    } else if (await verifyExpireMsgsResponseSignature(ourPubKey, nodeKey, messagesHashes, entry)) {
      accepted.push(entry);
    } else {
      log.error(
        `${label} Signature verification failed on ${target} for nodeKey ${ed25519Str(nodeKey)}`,
      );
    }
  }
  if (accepted.length === 0) {
    throw new Error(`${label} no node has signed the new expiry of the messages`);
  }
  return accepted;
}

function verifyExpireMsgsResponseSignature(
  ourPubKey: string,
  nodeKey: string,
  messagesHashes: string[],
  { expiry, updated, unchanged, signature }: ExpireEntry,
): Promise<boolean> {
  const kept = Object.entries(unchanged).map(([hash, keptExpiry]) => `${hash}${keptExpiry}`);
  const text = [ourPubKey, expiry, ...messagesHashes, ...updated, ...kept.sort()].join('');
  return isSignedByNode(nodeKey, text, signature);
}
