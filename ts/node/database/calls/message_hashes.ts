/** Stores the hashes of received messages, so that none is fetched or handled twice. */
import type { LastHash, SeenMessageHash } from '../../../shared/sql_operations';
import { log } from '../../../util/logger';
import {
  analyzeQuery,
  arrayStrToJson,
  LAST_HASHES_TABLE,
  MESSAGES_TABLE,
  SEEN_MESSAGE_TABLE,
} from '../database_utility';
import { isDamage } from '../failures';
import { assertGlobalInstance } from '../sql_instance';
import { exceptErased } from './erase_conversation';

type Params = Record<string, string | number>;

export function updateLastHash({ convoId, snode, hash, expiresAt, namespace }: LastHash): void {
  assertNamespace(namespace, 'updateLastHash');
  const query = `INSERT OR REPLACE INTO ${LAST_HASHES_TABLE} (id, snode, hash, expiresAt, namespace)
    VALUES ($convoId, $snode, $hash, $expiresAt, $namespace)`;
  run(query, { convoId, snode, hash, expiresAt, namespace });
}

/**
 * Does not look at `expiresAt`, so an expired hash is still returned until `cleanLastHashes`
 * deletes its row. Returns null if no row matches all three values.
 */
export function getLastHashBySnode(
  convoId: string,
  snode: string,
  namespace: number,
): string | null {
  // The check is by type, not by truth, so namespace 0 is accepted.
  assertNamespace(namespace, 'getLastHashBySnode');
  const query = `SELECT hash FROM ${LAST_HASHES_TABLE}
    WHERE id = $convoId AND snode = $snode AND namespace = $namespace`;
  const params = { convoId, snode, namespace };
  return analyzeQuery(assertGlobalInstance(), query, params).get<{ hash: string }>()?.hash ?? null;
}

/**
 * Without a namespace, the rows of all namespaces of the conversation are deleted.
 */
export function clearLastHashesForConvoId(conversationId: string, namespace?: number): void {
  assertConversationId(conversationId, 'clearLastHashesForConvoId');
  const query = `DELETE FROM ${LAST_HASHES_TABLE} WHERE id = $conversationId`;
  // Compare with undefined, because 0 is a number like the others: passing 0 must delete only the
  // rows of namespace 0, not all of them.
  if (namespace === undefined) run(query, { conversationId });
  else run(`${query} AND namespace = $namespace`, { conversationId, namespace });
}

/**
 * The limit is inclusive: with `nowMs` 5000, a row that expires at 5000 is deleted and one that
 * expires at 5001 stays. Rows whose `expiresAt` is NULL also stay, since SQL does not count a
 * comparison with NULL as true.
 */
export function cleanLastHashes(nowMs: number): void {
  run(`DELETE FROM ${LAST_HASHES_TABLE} WHERE expiresAt <= $nowMs`, { nowMs });
}

export function cleanSeenMessages(nowMs: number): void {
  run(`DELETE FROM ${SEEN_MESSAGE_TABLE} WHERE expiresAt <= $nowMs`, { nowMs });
}

/**
 * Stores the hashes of handled messages. Only logs errors, because a message whose hash is missing is just
 * fetched again.
 */
export function saveSeenMessageHashes(hashes: SeenMessageHash[]): void {
  if (!hashes?.length) return;
  // Check all entries before the `try`, so that a malformed one throws to the caller instead of
  // being logged, and nothing has been written by then.
  hashes.forEach(assertSeenMessageHash);
  const query = `INSERT OR REPLACE INTO ${SEEN_MESSAGE_TABLE} (hash, expiresAt, conversationId)
    VALUES ($hash, $expiresAt, $conversationId)`;
  const db = assertGlobalInstance();
  try {
    // One transaction covers the whole list. If one insert fails, the earlier ones are rolled back
    // too, so either all hashes are stored or none.
    db.transaction(() => {
      for (const { hash, expiresAt, conversationId } of hashes) {
        analyzeQuery(db, query, { hash, expiresAt, conversationId }).run();
      }
    })();
  } catch (error) {
    // Damage must reach the caller; only other errors end in the log.
    if (isDamage(error)) throw error;
    log.error('saveSeenMessageHashes failed:', (error as Error).message);
  }
}

/** Returns which of the hashes belong to messages that are stored or were already handled. */
export function getSeenMessagesByHashList(hashes: string[]): string[] {
  // A single empty hash rejects the whole list, while an empty list passes.
  if (hashes.some(hash => !hash)) {
    const message = 'getSeenMessagesByHashList was given an invalid hash';
    log.error(message);
    throw new Error(message);
  }
  // `exceptErased` returns a condition that starts with AND, or nothing, so it has to follow a
  // WHERE condition. It applies to the second SELECT only: a message being erased no longer counts
  // as stored, but its hash is still found if the first table has it.
  const query = `SELECT hash FROM ${SEEN_MESSAGE_TABLE} WHERE hash IN (SELECT value FROM json_each($hashes))
    UNION ALL SELECT messageHash FROM ${MESSAGES_TABLE}
    WHERE messageHash IN (SELECT value FROM json_each($hashes)) ${exceptErased()}`;
  const params = { hashes: arrayStrToJson(hashes) };
  const rows = analyzeQuery(assertGlobalInstance(), query, params).all<{ hash: string }>();
  // UNION ALL keeps repeats, so a hash found in both tables arrives as two rows. The set reduces
  // them to one.
  return [...new Set(rows.map(({ hash }) => hash))];
}

/**
 * Hashes of messages that are still stored remain known to `getSeenMessagesByHashList`, which also
 * searches the messages table.
 */
export function emptySeenMessageHashesForConversation(conversationId: string): void {
  assertConversationId(conversationId, 'emptySeenMessageHashesForConversation');
  run(`DELETE FROM ${SEEN_MESSAGE_TABLE} WHERE conversationId = $conversationId`, {
    conversationId,
  });
}

function run(query: string, params: Params): void {
  analyzeQuery(assertGlobalInstance(), query, params).run();
}

function assertNamespace(namespace: unknown, caller: string): void {
  if (typeof namespace === 'number') return;
  throw new Error(`${caller}: namespace must be set to a number`);
}

/**
 * Unlike the check of a namespace, this one also rejects an empty value.
 */
function assertConversationId(conversationId: unknown, caller: string): void {
  if (conversationId && typeof conversationId === 'string') return;
  throw new Error(`${caller}: conversationId is not a string`);
}

function assertSeenMessageHash({ conversationId, hash, expiresAt }: SeenMessageHash): void {
  if (typeof conversationId !== 'string') {
    throw new Error('saveSeenMessageHash conversationId must be a string');
  }
  if (typeof hash !== 'string') throw new Error('saveSeenMessageHash hash must be a string');
  if (typeof expiresAt !== 'number') {
    throw new Error('saveSeenMessageHash expiresAt must be a number');
  }
}
