/** Stores conversations, with one column for each attribute. */
import type { ConversationMemoryDetails, StoredConversation } from '../../../shared/sql_operations';
import { log } from '../../../util/logger';
import {
  analyzeQuery,
  arrayStrToJson,
  assertValidConversationAttributes,
  CONVERSATIONS_TABLE,
  devAssertValidSQLPayload,
  formatRowOfConversation,
  MESSAGES_TABLE,
  MessageColumns,
  toSqliteBoolean,
} from '../database_utility';
import { assertGlobalInstance } from '../sql_instance';
import { getV2OpenGroupRoom } from './community_rooms';
import {
  assertAccount,
  countUnreadByConversation,
  fetchConvoMemoryDetails,
  findFirstUnreadMention,
  getFirstUnreadMessageWithMention,
  getUnreadCountByConversation,
} from './read_state';

const MAX_PUBKEYS_MEMBERS = 300;
const MAX_LAST_MESSAGE_LENGTH = 300;

/** Functions that convert attributes to column values. All other attributes are stored unchanged. */
const COLUMN_VALUES: Record<string, (value: unknown) => unknown> = {
  members: writeList,
  groupAdmins: writeList,
  // Cuts by UTF-16 units, so 301 letters become 300. Empty or missing text becomes null.
  lastMessage: text => (text as string)?.slice(0, MAX_LAST_MESSAGE_LENGTH) || null,
  nickname: writeFilled,
  profileKey: writeFilled,
  avatarPointer: writeFilled,
  avatarInProfile: writeFilled,
  fallbackAvatarInProfile: writeFilled,
  displayNameInProfile: writeFilled,
  conversationIdOrigin: writeFilled,
  profileUpdatedSeconds: writeFilled,
  expireTimer: writeGiven,
  lastMessageStatus: writeGiven,
  lastMessageInteractionType: writeGiven,
  lastMessageInteractionStatus: writeGiven,
  left: toSqliteBoolean,
  isExpired03Group: toSqliteBoolean,
  isTrustedForAttachmentDownload: toSqliteBoolean,
  isApproved: toSqliteBoolean,
  didApproveMe: toSqliteBoolean,
  markedAsUnread: toSqliteBoolean,
};

/** Required attributes. In development a missing one throws. */
const NEEDED_ATTRIBUTES = [
  'id',
  'type',
  'active_at',
  'expirationMode',
  'lastJoinedTimestamp',
  'triggerNotificationsFor',
  'priority',
  'blocksTolvanMsgReqsTimestamp',
];

/** Saves a conversation. Replaces its whole row, so missing attributes get the column's default. */
export function saveConversation(conversation: StoredConversation): ConversationMemoryDetails {
  // Works on a shallow copy, so that the check can drop attributes without changing the caller's
  // object.
  const attributes = Object.entries(assertValidConversationAttributes({ ...conversation }));
  const values = Object.fromEntries(
    attributes.map(([key, value]) => [key, COLUMN_VALUES[key] ? COLUMN_VALUES[key](value) : value]),
  );
  const needed = Object.fromEntries(NEEDED_ATTRIBUTES.map(key => [key, values[key]]));
  devAssertValidSQLPayload(CONVERSATIONS_TABLE, needed);
  // Attribute names become both column and parameter names: id and type give ("id", "type") and
  // ($id, $type). A name without a column would make the statement fail.
  const columns = Object.keys(values);
  const query = `INSERT OR REPLACE INTO ${CONVERSATIONS_TABLE} ("${columns.join('", "')}")
    VALUES ($${columns.join(', $')})`;
  analyzeQuery(assertGlobalInstance(), query, values).run();
  return fetchConvoMemoryDetails(conversation.id);
}

/**
 * Returns null for an unknown id. Unread count and mention are worked out from the messages;
 * values that were passed to saveConversation for them are ignored.
 */
export function getConversationById(id: string): StoredConversation | null {
  const db = assertGlobalInstance();
  const query = `SELECT * FROM ${CONVERSATIONS_TABLE} WHERE id = $id`;
  const row = analyzeQuery(db, query, { id }).get();
  if (!row) return null;
  return formatRowOfConversation(
    row,
    'getConversationById',
    getUnreadCountByConversation(id),
    getFirstUnreadMessageWithMention(id) !== undefined,
  );
}

export function getAllConversations(): StoredConversation[] {
  const db = assertGlobalInstance();
  const query = `SELECT * FROM ${CONVERSATIONS_TABLE} ORDER BY id ASC`;
  const rows = analyzeQuery(db, query, {}).all<{ id: unknown }>();
  // Without conversations there is nothing to count, so this returns before the account is
  // checked.
  if (rows.length === 0) return [];
  assertAccount(db);

  // Counts for all conversations together instead of once per row. A conversation without an entry
  // has no unread messages.
  const unreadCounts = countUnreadByConversation(db);
  const conversations = rows.flatMap(row => {
    const id = row.id as string;
    const unreadCount = unreadCounts.get(id) ?? 0;
    // Searches for a mention only if something is unread, which saves a query for all other
    // conversations.
    const mentionedUs = unreadCount > 0 && findFirstUnreadMention(db, id) !== undefined;
    // A row that can't be formatted gives null, and the empty list makes flatMap drop it.
    return formatRowOfConversation(row, 'getAllConversations', unreadCount, mentionedUs) ?? [];
  });
  const invalidIds = conversations.map(({ id }) => id).filter(isInvalidId);
  if (invalidIds.length === 0) return conversations;
  log.info(
    'getAllConversations removing those conversations with invalid ids before load',
    invalidIds,
  );
  // The rows were read before this deletion, so the result has to be filtered as well. The early
  // return above is needed because an empty list would throw here.
  removeConversation(invalidIds);
  return conversations.filter(({ id }) => !isInvalidId(id));
}

export function getConversationCount(): number {
  const query = `SELECT COUNT(*) AS count FROM ${CONVERSATIONS_TABLE}`;
  // COUNT gives one row even for an empty table, so the result is 0 then and not an error.
  const row = analyzeQuery(assertGlobalInstance(), query, {}).get<{
    count: number;
  }>();
  if (!row) throw new Error(`getConversationCount: Unable to get count of ${CONVERSATIONS_TABLE}`);
  return row.count;
}

/**
 * Accepts one id or several. Ids that aren't stored are ignored, but an empty list throws, so
 * check for it first.
 */
export function removeConversation(idOrIds: string | string[]): void {
  const ids = Array.isArray(idOrIds) ? idOrIds : [idOrIds];
  if (ids.length === 0) throw new Error('removeConversation: No ids to delete!');
  // All ids travel as one JSON parameter, so the query text stays the same for any number of ids
  // and SQLite's limit on parameters doesn't matter.
  const query = `DELETE FROM ${CONVERSATIONS_TABLE} WHERE id IN (SELECT value FROM json_each($ids))`;
  analyzeQuery(assertGlobalInstance(), query, { ids: arrayStrToJson(ids) }).run();
}

export function removeAllConversations(): void {
  analyzeQuery(assertGlobalInstance(), `DELETE FROM ${CONVERSATIONS_TABLE}`, {}).run();
}

/** Returns the recent authors in a community, so that the user can mention them. */
export function getPubkeysInPublicConversation(conversationId: string): string[] {
  const room = getV2OpenGroupRoom(conversationId);
  if (!room) return [];
  const isBlinded = Array.isArray(room.capabilities) && room.capabilities.includes('blind');
  // Each author appears once, sorted by their newest message: one who wrote at 0 and 3 counts as
  // 3. Digits sort before letters, so the comparison with 'http' keeps out conversations whose ids
  // start with a digit.
  const query = `SELECT source FROM ${MESSAGES_TABLE}
    WHERE conversationId = $conversationId AND conversationId >= 'http' ${isBlinded ? "AND substr(source, 1, 2) = '15'" : ''}
    GROUP BY source ORDER BY MAX(${MessageColumns.coalesceSentAndReceivedAt}) DESC LIMIT $limit`;
  const params = { conversationId, limit: MAX_PUBKEYS_MEMBERS };
  return analyzeQuery(assertGlobalInstance(), query, params)
    .all<{ source: string }>()
    .map(({ source }) => source);
}

/**
 * For example, '05 ab' is invalid and '05ab' is not. Ids with another prefix pass even if they
 * contain a space.
 */
function isInvalidId(id: unknown): boolean {
  return typeof id === 'string' && id.startsWith('05') && id.includes(' ');
}

/**
 * Anything but a filled array becomes '[]', so a missing list is stored as an empty one and not as
 * null.
 */
function writeList(list: unknown): string {
  return Array.isArray(list) && list.length > 0 ? arrayStrToJson(list) : '[]';
}

/**
 * Turns every falsy value into null, including '' and 0. Use writeGiven where 0 has a meaning.
 */
function writeFilled(value: unknown): unknown {
  return value || null;
}

/**
 * Only undefined and null become null: an expireTimer of 0 stays 0.
 */
function writeGiven(value: unknown): unknown {
  return value ?? null;
}
