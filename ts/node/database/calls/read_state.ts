/** Reads and changes which messages of a conversation are unread. */
import type { Database } from 'better-sqlite3';
import type { ConversationMemoryDetails, StoredMessage } from '../../../shared/sql_operations';
import {
  analyzeQuery,
  arrayStrToJson,
  MESSAGES_TABLE,
  MessageColumns,
  parseJsonRows,
} from '../database_utility';
import { assertGlobalInstance } from '../sql_instance';
import { inConversation, listErasedConversations } from './erase_conversation';
import { runInPortions } from './in_portions';
import { getIdentityKeys } from './items';

const SORT_TIME = MessageColumns.coalesceSentAndReceivedAt;
const MENTIONS_US = MessageColumns.mentionsUs;

/** How many messages are marked as read in one step, which takes about 10 ms. */
const PORTION = 100;

export function getUnreadByConversation(
  conversationId: string,
  sentBeforeTimestamp: number,
): StoredMessage[] {
  return findUnreadSentBefore('', conversationId, sentBeforeTimestamp);
}

export function getUnreadDisappearingByConversation(
  conversationId: string,
  sentBeforeTimestamp: number,
): StoredMessage[] {
  return findUnreadSentBefore('AND expireTimer > 0', conversationId, sentBeforeTimestamp);
}

/**
 * Marks all messages as read. Does not start their timers, so only use it for conversations without a timer.
 */
export async function markAllAsReadByConversationNoExpiration(
  conversationId: string,
  returnMessagesUpdated: boolean,
): Promise<number[]> {
  const db = assertGlobalInstance();
  const query = `SELECT id, sent_at FROM ${MESSAGES_TABLE}
    WHERE unread = 1 AND ${inConversation(conversationId)}`;
  const unread = analyzeQuery(db, query, { conversationId }).all<{
    id: string;
    sent_at: number | null;
  }>();
  await runInPortions(unread, PORTION, portion => {
    const ids = arrayStrToJson(portion.map(({ id }) => id));
    const update = `UPDATE ${MESSAGES_TABLE} SET unread = 0, json = json_set(json, '$.unread', 0)
      WHERE id IN (SELECT value FROM json_each($ids))`;
    analyzeQuery(assertGlobalInstance(), update, { ids }).run();
  });
  return returnMessagesUpdated ? unread.flatMap(({ sent_at }) => sent_at || []) : [];
}

export function getUnreadCountByConversation(conversationId: string): number {
  const query = `SELECT COUNT(*) AS count FROM ${MESSAGES_TABLE}
    WHERE unread = 1 AND ${inConversation(conversationId)}`;
  const params = { conversationId };
  return analyzeQuery(assertGlobalInstance(), query, params).get<{ count: number }>()?.count ?? 0;
}

/** Returns the number of unread messages by conversation. Leaves out conversations without any. */
export function countUnreadByConversation(db: Database): Map<string, number> {
  const query = `SELECT conversationId, COUNT(*) AS count FROM ${MESSAGES_TABLE}
    WHERE unread = 1 GROUP BY conversationId`;
  const rows = analyzeQuery(db, query, {}).all<{ conversationId: string; count: number }>();
  const counts = new Map(rows.map(({ conversationId, count }) => [conversationId, count]));
  for (const id of listErasedConversations(db)) counts.set(id, getUnreadCountByConversation(id));
  return counts;
}

export function getFirstUnreadMessageIdInConversation(conversationId: string): string | undefined {
  const query = `SELECT id FROM ${MESSAGES_TABLE}
    WHERE unread = 1 AND ${inConversation(conversationId)}
    ORDER BY ${SORT_TIME} ASC LIMIT 1`;
  return analyzeQuery(assertGlobalInstance(), query, { conversationId }).get<{ id: string }>()?.id;
}

/** Returns the id of the first unread message that mentions us. Throws if there is no account. */
export function getFirstUnreadMessageWithMention(conversationId: string): string | undefined {
  const db = assertGlobalInstance();
  assertAccount(db);
  return findFirstUnreadMention(db, conversationId);
}

export function assertAccount(db: Database): void {
  if (getIdentityKeys(db)) return;
  throw new Error('getFirstUnreadMessageWithMention needs our pubkey but nothing was given');
}

export function findFirstUnreadMention(db: Database, conversationId: string): string | undefined {
  // Name the index. Otherwise the engine may choose another one and read a whole conversation.
  const query = `SELECT id FROM ${MESSAGES_TABLE} INDEXED BY messages_mentionsUs_index
    WHERE ${inConversation(conversationId, db)} AND unread = 1 AND ${MENTIONS_US} = 1
    ORDER BY ${SORT_TIME} ASC LIMIT 1`;
  return analyzeQuery(db, query, { conversationId }).get<{ id: string }>()?.id;
}

/**
 * How many read messages, newest first, are searched for one from another person. If all of them are our own,
 * our other devices mark no further messages as read.
 */
const OWN_MESSAGES_IN_A_ROW = 100;

/**
 * Returns the time of the newest incoming message that was read. Our other devices then mark all messages up
 * to this time as read.
 *
 * Our own messages don't count: a message that was sent just before ours may arrive after it, and would be
 * marked as read.
 */
function getLastMessageReadInConversation(
  conversationId: string,
  hasReadAll: boolean,
): number | null {
  // A message that arrived late is sorted by the time at which it was sent. Include its time of arrival, so
  // that our other devices mark it as read, too. But don't do this while other messages are unread, because
  // they would be marked as well.
  const time = hasReadAll
    ? `MAX(${SORT_TIME}, COALESCE(json_extract(json, '$.arrivedLateAt'), 0))`
    : SORT_TIME;
  const query = `SELECT MAX(time) AS newest FROM
    (SELECT ${time} AS time, type FROM ${MESSAGES_TABLE}
      WHERE unread = 0 AND ${inConversation(conversationId)}
      ORDER BY ${SORT_TIME} DESC LIMIT ${OWN_MESSAGES_IN_A_ROW})
    WHERE type = 'incoming'`;
  const db = assertGlobalInstance();
  return (
    analyzeQuery(db, query, { conversationId }).get<{ newest: number | null }>()?.newest || null
  );
}

export function fetchConvoMemoryDetails(conversationId: string): ConversationMemoryDetails {
  const unreadCount = getUnreadCountByConversation(conversationId);
  return {
    mentionedUs: getFirstUnreadMessageWithMention(conversationId) !== undefined,
    unreadCount,
    lastReadTimestampMessage: getLastMessageReadInConversation(conversationId, unreadCount === 0),
  };
}

function findUnreadSentBefore(
  condition: string,
  conversationId: string,
  sentBeforeTimestamp: number,
): StoredMessage[] {
  const query = `SELECT json FROM ${MESSAGES_TABLE}
    WHERE unread = 1 AND ${inConversation(conversationId)} ${condition}
      AND ${SORT_TIME} <= $sentBeforeTimestamp
    ORDER BY ${SORT_TIME} ASC`;
  const params = { conversationId, sentBeforeTimestamp };
  return parseJsonRows(analyzeQuery(assertGlobalInstance(), query, params).all<{ json: string }>());
}
