/*
 * Counts messages in the whole table or in one conversation. Counts for a conversation build their
 * condition with inConversation, which leaves out messages that are still being erased, so they
 * drop at once when a conversation is cleared. getMessageCount has no condition and still includes
 * such rows.
 */
import type { Database } from 'better-sqlite3';
import { analyzeQuery, MESSAGES_TABLE } from '../database_utility';
import { assertGlobalInstance, assertGlobalInstanceOrInstance } from '../sql_instance';
import { inConversation } from './erase_conversation';

type Params = Record<string, string>;

export function getMessageCount(): number {
  return countMessages('', {}, assertGlobalInstance());
}

export function getMessagesCountByConversation(
  conversationId: string,
  instance?: Database | null,
): number {
  const db = assertGlobalInstanceOrInstance(instance);
  // The condition must be built for the same database that runs the query.
  const condition = `WHERE ${inConversation(conversationId, db)}`;
  return countMessages(condition, { conversationId }, db);
}

export function getMessageCountByType(conversationId: string, type: string): number {
  const condition = `WHERE ${inConversation(conversationId)} AND type = $type`;
  return countMessages(condition, { conversationId, type }, assertGlobalInstance());
}

export function hasConversationOutgoingMessage(conversationId: string): boolean {
  // Stops at the first match instead of counting all of them.
  const query = `SELECT 1 FROM ${MESSAGES_TABLE}
    WHERE ${inConversation(conversationId)} AND type = 'outgoing' LIMIT 1`;
  return analyzeQuery(assertGlobalInstance(), query, { conversationId }).get() !== undefined;
}

/**
 * The condition goes into the SQL text and must bring its own WHERE. An empty one counts all rows.
 */
function countMessages(condition: string, params: Params, db: Database): number {
  const query = `SELECT COUNT(*) AS count FROM ${MESSAGES_TABLE} ${condition}`;
  return analyzeQuery(db, query, params).get<{ count: number }>()?.count ?? 0;
}
