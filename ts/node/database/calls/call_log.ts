/*
 * Reads the call log from the messages table, where a call is a message with a
 * `callNotificationType` in its JSON record. Messages excluded by `exceptErased` are left out, and
 * those without `sent_at` are sorted by `received_at`.
 */
import type { CallLogEntry } from '../../../shared/sql_operations';
import { analyzeQuery, MESSAGES_TABLE } from '../database_utility';
import { assertGlobalInstance } from '../sql_instance';
import { exceptErased } from './erase_conversation';

const DEFAULT_ENTRIES = 200;
const MAX_ENTRIES = 1000;

/**
 * Returns the calls of all conversations, newest first. Fast, because these messages have their own index.
 */
export function getCallLogEntries(limit?: number): CallLogEntry[] {
  const query = `SELECT id, conversationId, json ->> '$.callNotificationType' AS type,
      json ->> '$.callMedia' AS media, COALESCE(sent_at, received_at) AS at
    FROM ${MESSAGES_TABLE} WHERE json ->> '$.callNotificationType' IS NOT NULL
      ${exceptErased()}
    ORDER BY COALESCE(sent_at, received_at) DESC LIMIT $limit`;
  // Undefined and 0 give 200, -5 gives 1, 5000 gives 1000, and 2.7 is cut to 2 below.
  const bounded = Math.min(Math.max(limit || DEFAULT_ENTRIES, 1), MAX_ENTRIES);
  const params = { limit: Math.trunc(bounded) };
  return analyzeQuery(assertGlobalInstance(), query, params).all<CallLogEntry>();
}
