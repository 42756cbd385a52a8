/** Loads the messages of a conversation page by page, and its media and files. */
import type { MessageWindow, StoredMessage } from '../../../shared/sql_operations';
import { log } from '../../../util/logger';
import { analyzeQuery, MESSAGES_TABLE, MessageColumns } from '../database_utility';
import { assertGlobalInstance } from '../sql_instance';
import { inConversation } from './erase_conversation';
import { findMessages, getMessageById, getMessagesByConvoIdAndSentAt } from './find_messages';
import { getFirstUnreadMessageIdInConversation } from './read_state';

const SORT_TIME = MessageColumns.coalesceSentAndReceivedAt;

/** Conversations with fewer messages are always loaded completely. */
const SMALL_CONVERSATION = 70;
const MESSAGES_EACH_WAY = 30;
const NEWEST_MESSAGES = 60;

/** `getNewestMessageTimeByType` compares only this many messages, those that were stored last. */
const STORED_LAST = 1000;

/**
 * Returns the messages around `messageId`, otherwise those around the first unread one, otherwise the newest.
 */
export function getMessagesByConversation(
  conversationId: string,
  {
    messageId = null,
    returnQuotes = false,
  }: { messageId?: string | null; returnQuotes?: boolean } = {},
): MessageWindow {
  const firstUnreadMessageId = getFirstUnreadMessageIdInConversation(conversationId) ?? null;
  const isSmall = isSmallConversation(conversationId);
  const targetId = messageId ?? firstUnreadMessageId;
  const around = targetId ? findAround(conversationId, targetId, isSmall) : [];
  const messages =
    around.length > 0
      ? around
      : findNewest(conversationId, isSmall ? SMALL_CONVERSATION : NEWEST_MESSAGES);
  return {
    messages,
    quotedMessages: returnQuotes ? findQuotedMessages(conversationId, messages) : [],
    firstUnreadMessageId,
    mostRecentMessageId: getLastMessageIdInConversation(conversationId),
    oldestMessageId: getOldestMessageIdInConversation(conversationId),
  };
}

export function getLastMessagesByConversation({
  conversationId,
  limit,
  skipMarkedAsDeleted = false,
}: {
  conversationId: string;
  limit: number;
  skipMarkedAsDeleted?: boolean;
}): StoredMessage[] {
  if (typeof limit !== 'number') throw new Error('limit must be a number');
  const condition = skipMarkedAsDeleted ? 'AND (isDeleted IS NULL OR isDeleted = 0)' : '';
  return findNewest(conversationId, limit, condition);
}

export function getOldestMessageInConversation(conversationId: string): StoredMessage[] {
  const condition = `WHERE ${inConversation(conversationId)}
    ORDER BY ${SORT_TIME} ASC LIMIT 1`;
  return findMessages(condition, { conversationId });
}

export function getOldestMessageIdInConversation(conversationId: string): string | null {
  return findIdAtEnd(conversationId, 'ASC');
}

export function getLastMessageIdInConversation(conversationId: string): string | null {
  return findIdAtEnd(conversationId, 'DESC');
}

/**
 * Returns the time of the newest message of others ('incoming') or of ours ('outgoing'), or 0. Compares only
 * the messages that were stored last, because no index contains both the type and the time.
 */
export function getNewestMessageTimeByType(conversationId: string, type: string): number {
  const query = `SELECT MAX(time) AS newest FROM
    (SELECT ${SORT_TIME} AS time FROM ${MESSAGES_TABLE}
      WHERE ${inConversation(conversationId)} AND type = $type
      ORDER BY rowid DESC LIMIT ${STORED_LAST})`;
  const row = analyzeQuery(assertGlobalInstance(), query, { conversationId, type });
  return row.get<{ newest: number | null }>()?.newest ?? 0;
}

export function getMessagesWithVisualMediaAttachments(
  conversationId: string,
  limit: number,
): StoredMessage[] {
  return findNewest(conversationId, limit, 'AND hasVisualMediaAttachments = 1');
}

export function getMessagesWithFileAttachments(
  conversationId: string,
  limit: number,
): StoredMessage[] {
  return findNewest(conversationId, limit, 'AND hasFileAttachments = 1');
}

/**
 * Returns the messages around the target, oldest first. Returns an empty list if the target is in another
 * conversation.
 */
function findAround(conversationId: string, targetId: string, isSmall: boolean): StoredMessage[] {
  const target = getMessageById(targetId);
  if (target?.conversationId !== conversationId) {
    log.info(
      `getMessagesByConversation: Could not find messageId ${targetId} in conversation ${conversationId}; found one of ${target?.conversationId}`,
    );
    return [];
  }
  const time = target.serverTimestamp || target.sent_at || target.received_at;
  if (!time) return [];
  const where = `WHERE ${inConversation(conversationId)} AND ${SORT_TIME}`;
  const params = { conversationId, time, limit: isSmall ? SMALL_CONVERSATION : MESSAGES_EACH_WAY };
  const before = `${where} <= $time ORDER BY ${SORT_TIME} DESC LIMIT $limit`;
  const after = `${where} > $time ORDER BY ${SORT_TIME} ASC LIMIT $limit`;
  return [...findMessages(before, params).reverse(), ...findMessages(after, params)];
}

function findNewest(conversationId: string, limit: number, condition = ''): StoredMessage[] {
  const where = `WHERE ${inConversation(conversationId)} ${condition}`;
  return findMessages(`${where} ORDER BY ${SORT_TIME} DESC LIMIT $limit`, {
    conversationId,
    limit,
  });
}

/** Returns true if the conversation has few messages. Stops counting at the limit, so it is always fast. */
function isSmallConversation(conversationId: string): boolean {
  const query = `SELECT COUNT(*) AS count FROM
    (SELECT 1 FROM ${MESSAGES_TABLE} WHERE ${inConversation(conversationId)} LIMIT $limit)`;
  const params = { conversationId, limit: SMALL_CONVERSATION };
  const row = analyzeQuery(assertGlobalInstance(), query, params).get<{ count: number }>();
  return (row?.count ?? 0) < SMALL_CONVERSATION;
}

function findQuotedMessages(conversationId: string, messages: StoredMessage[]): StoredMessage[] {
  const quotes = messages.flatMap(({ quote }) => {
    const isTimeGiven = typeof quote?.timestamp === 'string' || Number.isFinite(quote?.timestamp);
    if (!isTimeGiven || !quote?.author || typeof quote.author !== 'string') return [];
    return { convoId: conversationId, sentAt: Number(quote.timestamp) };
  });
  return getMessagesByConvoIdAndSentAt(quotes);
}

/**
 * Returns the id of the first or last message. Messages with the same time are sorted here, as on the page.
 * If the query sorted them, it would read the whole conversation.
 */
function findIdAtEnd(conversationId: string, order: 'ASC' | 'DESC'): string | null {
  const condition = inConversation(conversationId);
  const query = `SELECT id, received_at AS receivedAt FROM ${MESSAGES_TABLE}
    WHERE ${condition} AND ${SORT_TIME} IS
      (SELECT ${SORT_TIME} FROM ${MESSAGES_TABLE} WHERE ${condition}
        ORDER BY ${SORT_TIME} ${order} LIMIT 1)`;
  const ofSameTime = analyzeQuery(assertGlobalInstance(), query, { conversationId })
    .all<{ id: string; receivedAt: number | null }>()
    .sort(
      (one, other) =>
        (one.receivedAt ?? 0) - (other.receivedAt ?? 0) || (one.id < other.id ? -1 : 1),
    );
  return ofSameTime.at(order === 'ASC' ? 0 : -1)?.id ?? null;
}
