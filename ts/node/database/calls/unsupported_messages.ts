/**
 * Stores received messages that this version can't read, so that a later version can show them. Their total
 * size is limited, and triggers store it in a table of its own.
 */
import type { Database } from 'better-sqlite3';
import type { NewUnsupportedMessage, UnsupportedMessageRow } from '../../../shared/sql_operations';
import {
  UNSUPPORTED_MESSAGE_EVICTION_BATCH_SIZE,
  UNSUPPORTED_MESSAGE_MAX_NEWER_FORMAT_ROWS,
  UNSUPPORTED_MESSAGE_MAX_RETAINED_BYTES,
  UNSUPPORTED_MESSAGE_STATS_TABLE,
  UNSUPPORTED_MESSAGE_TABLE,
} from '../../../shared/unsupported_messages';
import { log } from '../../../util/logger';
import { analyzeQuery, MESSAGES_TABLE } from '../database_utility';
import { assertGlobalInstance } from '../sql_instance';

/**
 * These names are put into the insert query both as columns and as `$` parameters, so a column
 * missing here is not written. The id is included so that a row that was removed can be stored
 * again in its old position.
 */
const COLUMNS: ReadonlyArray<keyof UnsupportedMessageRow> = [
  'id',
  'kind',
  'swarm_public_key',
  'namespace',
  'hash',
  'sender',
  'sent_timestamp_ms',
  'server_timestamp_ms',
  'server_expiry_ms',
  'data',
  'placeholder_message_id',
  'expires_at_ms',
  'received_at_ms',
  'last_attempt_version',
];

/** The order in which messages are removed when the store is full. */
const EVICTION_ORDER = ['newerFormat', 'unknownType'] as const;

const DEFAULT_LIMITS = {
  maxBytes: UNSUPPORTED_MESSAGE_MAX_RETAINED_BYTES,
  maxNewerFormatRows: UNSUPPORTED_MESSAGE_MAX_NEWER_FORMAT_ROWS,
  evictionBatchSize: UNSUPPORTED_MESSAGE_EVICTION_BATCH_SIZE,
};

type Limits = typeof DEFAULT_LIMITS;
type Params = Record<string, unknown>;

/**
 * The methods don't use `this`, so they can be passed on as plain functions, for example to `map`.
 * All but the budget check work on the global database instance.
 */
export const unsupportedMessageData = {
  insertUnsupportedMessage(message: NewUnsupportedMessage): boolean {
    const db = assertGlobalInstance();
    // A row that conflicts with a stored one is skipped without an error, and `changes` is then 0.
    const query = `INSERT OR IGNORE INTO ${UNSUPPORTED_MESSAGE_TABLE} (${COLUMNS.join(', ')})
      VALUES ($${COLUMNS.join(', $')})`;
    // Absent members become null, so that each parameter has a value. A null id lets the table
    // assign the next one.
    const params = Object.fromEntries(COLUMNS.map(column => [column, message[column] ?? null]));
    const { changes } = analyzeQuery(db, query, params).run();
    // The message is already stored here, so a failed cleanup is only logged and the caller still
    // learns the result of the insert.
    try {
      enforceUnsupportedMessageBudgetWith(db);
    } catch (error) {
      log.error(
        `unsupported_message: enforcing the limits after an insert failed: ${(error as Error).message}`,
      );
    }
    // This counts the insert alone. The cleanup above may already have evicted the new row.
    return changes > 0;
  },

  setUnsupportedMessagePlaceholder(hash: string, placeholderMessageId: string | null): void {
    const change = 'SET placeholder_message_id = $placeholderMessageId WHERE hash = $hash';
    update(change, { hash, placeholderMessageId });
  },

  enforceUnsupportedMessageLimits(nowMs: number): void {
    // Expired rows go first, so that they don't use up space for which others would be evicted.
    // Rows without an expiry time stay.
    remove('expires_at_ms IS NOT NULL AND expires_at_ms <= $nowMs', { nowMs });
    enforceUnsupportedMessageBudgetWith(assertGlobalInstance());
  },

  // Returns how many rows changed. A second call with the same version returns 0.
  markNewerFormatUnsupportedMessagesAttempted(currentVersion: string): number {
    const change = `SET last_attempt_version = $currentVersion
      WHERE kind = 'newerFormat' AND last_attempt_version != $currentVersion`;
    return update(change, { currentVersion });
  },

  // Returns one page in id order. Begin with `afterId` 0 and then pass the last id received. Rows
  // already tried with this version are left out.
  getUnknownTypeUnsupportedMessagesToReprocess(
    currentVersion: string,
    afterId: number,
    limit: number,
  ): UnsupportedMessageRow[] {
    const query = `SELECT * FROM ${UNSUPPORTED_MESSAGE_TABLE}
      WHERE kind = 'unknownType' AND id > $afterId AND last_attempt_version != $currentVersion
      ORDER BY id ASC LIMIT $limit`;
    const db = assertGlobalInstance();
    return analyzeQuery(db, query, { currentVersion, afterId, limit }).all<UnsupportedMessageRow>();
  },

  setUnsupportedMessageAttemptVersion(id: number, version: string): void {
    update('SET last_attempt_version = $version WHERE id = $id', { id, version });
  },

  removeUnsupportedMessageById(id: number): void {
    remove('id = $id', { id });
  },

  removeUnsupportedMessagesByPlaceholderIds(messageIds: string[]): void {
    if (messageIds.length === 0) return;
    // The ids travel as one JSON parameter, so their number isn't bound by SQLite's limit on
    // parameters.
    const condition = 'placeholder_message_id IN (SELECT value FROM json_each($messageIds))';
    remove(condition, { messageIds: JSON.stringify(messageIds) });
  },

  removeUnsupportedMessagesBySenderAndSentTimestamp(sender: string, sentAtMs: number): void {
    remove('sender = $sender AND sent_timestamp_ms = $sentAtMs', { sender, sentAtMs });
  },

  setUnsupportedMessageExpiry(hash: string, expiresAtMs: number | null): void {
    update('SET expires_at_ms = $expiresAtMs WHERE hash = $hash', { hash, expiresAtMs });
  },
};

/**
 * First removes newer-format rows above their maximum number, then whole batches until the size
 * fits. Rows of unknown type are touched only when no newer-format row is left. With rows of 257
 * bytes and a limit of 771, four rows (1028) lose one, because a total equal to the limit is
 * allowed.
 */
export function enforceUnsupportedMessageBudgetWith(
  db: Database,
  limits: Partial<Limits> = {},
): void {
  const { maxBytes, maxNewerFormatRows, evictionBatchSize } = { ...DEFAULT_LIMITS, ...limits };
  const surplus = readStats(db).newer_format_count - maxNewerFormatRows;
  let evicted = surplus > 0 ? removeOldest(db, 'newerFormat', surplus) : 0;
  for (const kind of EVICTION_ORDER) {
    // The totals are read again after each batch, because triggers update them as rows are
    // deleted.
    while (readStats(db).total_bytes > maxBytes) {
      const removed = removeOldest(db, kind, evictionBatchSize);
      // Without this the loop would never end when the kind has no rows left but the total is
      // still too large.
      if (removed === 0) break;
      evicted += removed;
    }
  }
  if (evicted > 0) log.info(`unsupported_message: evicted ${evicted} row(s) to fit the limits`);
}

/**
 * Deletes the unsupported messages whose placeholders are about to be deleted. Call it before each deletion
 * of messages, with the same condition.
 */
export function removeUnsupportedMessagesForMessagesWhere(
  db: Database,
  condition: string,
  params: Params,
): void {
  // The condition is evaluated inside this subquery, so its column names refer to the messages
  // table.
  const placeholders = `SELECT id FROM ${MESSAGES_TABLE} WHERE ${condition}`;
  remove(`placeholder_message_id IN (${placeholders})`, params, db);
}

function readStats(db: Database): { total_bytes: number; newer_format_count: number } {
  const query = `SELECT total_bytes, newer_format_count FROM ${UNSUPPORTED_MESSAGE_STATS_TABLE} WHERE id = 1`;
  const stats = analyzeQuery(db, query, {}).get<{
    total_bytes: number;
    newer_format_count: number;
  }>();
  // Without the totals no limit could be checked, so this fails instead of assuming 0.
  if (!stats) throw new Error(`${UNSUPPORTED_MESSAGE_STATS_TABLE} has no row`);
  return stats;
}

function removeOldest(db: Database, kind: (typeof EVICTION_ORDER)[number], count: number): number {
  // Ids rise in the order of storing, so the lowest are the oldest. The subquery is needed because
  // SQLite accepts LIMIT in a DELETE only when built with that option.
  const oldest = `SELECT id FROM ${UNSUPPORTED_MESSAGE_TABLE} WHERE kind = $kind ORDER BY id ASC LIMIT $count`;
  return remove(`id IN (${oldest})`, { kind, count }, db);
}

function update(change: string, params: Params): number {
  const query = `UPDATE ${UNSUPPORTED_MESSAGE_TABLE} ${change}`;
  return analyzeQuery(assertGlobalInstance(), query, params).run().changes;
}

/**
 * The condition becomes part of the SQL text, so pass values through `params`. The default
 * instance is looked up on each call, not once at loading.
 */
function remove(condition: string, params: Params, db = assertGlobalInstance()): number {
  const query = `DELETE FROM ${UNSUPPORTED_MESSAGE_TABLE} WHERE ${condition}`;
  return analyzeQuery(db, query, params).run().changes;
}
