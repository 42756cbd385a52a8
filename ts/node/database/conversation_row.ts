/** Converts between rows of the conversations table and the page's records. */
import type { StoredConversation } from '../../shared/sql_operations';
import { log } from '../../util/logger';

/** The stored attributes. Each has its own column. */
const SAVED_KEYS = [
  'groupAdmins',
  'members',
  'isTrustedForAttachmentDownload',
  'isApproved',
  'didApproveMe',
  'left',
  'lastMessage',
  'lastMessageStatus',
  'lastMessageInteractionType',
  'lastMessageInteractionStatus',
  'triggerNotificationsFor',
  'profileUpdatedSeconds',
  'lastJoinedTimestamp',
  'expireTimer',
  'active_at',
  'id',
  'type',
  'avatarPointer',
  'nickname',
  'profileKey',
  'avatarInProfile',
  'fallbackAvatarInProfile',
  'displayNameInProfile',
  'conversationIdOrigin',
  'markedAsUnread',
  'blocksTolvanMsgReqsTimestamp',
  'priority',
  'expirationMode',
  'isExpired03Group',
] as const;

/** Attributes that are computed from the messages on each read and never saved. */
const COUNTED_KEYS = ['mentionedUs', 'unreadCount'] as const;

const ALLOWED_KEYS: ReadonlySet<string> = new Set([...SAVED_KEYS, ...COUNTED_KEYS]);

const DEFAULT_PRIORITY = 0;

type ConversationRow = Record<string, unknown>;

/** Converts a row to a conversation. `from` is the name of the calling operation, for the log. */
export function formatRowOfConversation(
  row: ConversationRow | null | undefined,
  from: string,
  unreadCount: number,
  mentionedUs: boolean,
): StoredConversation | null {
  if (!row) return null;
  const unknownKeys = findUnknownKeys(row);
  if (unknownKeys.length > 0) {
    log.error(`formatRowOfConversation: ${from}: invalid keys in the record: ${unknownKeys}`);
    throw new Error(
      `formatRowOfConversation: an invalid key was given in the record: ${unknownKeys[0]}`,
    );
  }
  return {
    ...row,
    id: row.id as string,
    type: row.type as string,
    groupAdmins: parseStoredList(row.groupAdmins),
    members: parseStoredList(row.members),
    isTrustedForAttachmentDownload: isStoredTrue(row.isTrustedForAttachmentDownload),
    isApproved: isStoredTrue(row.isApproved),
    didApproveMe: isStoredTrue(row.didApproveMe),
    left: isStoredTrue(row.left),
    markedAsUnread: isStoredTrue(row.markedAsUnread),
    lastMessage: (row.lastMessage as string) || null,
    lastMessageStatus: (row.lastMessageStatus as string) || undefined,
    lastMessageInteractionType: (row.lastMessageInteractionType as string) || null,
    lastMessageInteractionStatus: (row.lastMessageInteractionStatus as string) || null,
    triggerNotificationsFor: (row.triggerNotificationsFor as string) || 'all',
    conversationIdOrigin: (row.conversationIdOrigin as string) || undefined,
    lastJoinedTimestamp: (row.lastJoinedTimestamp as number) || 0,
    expireTimer: (row.expireTimer as number) || 0,
    active_at: (row.active_at as number) || 0,
    priority: readPriority(row.priority),
    profileUpdatedSeconds: toFiniteNumber(row.profileUpdatedSeconds),
    blocksTolvanMsgReqsTimestamp: toFiniteNumber(row.blocksTolvanMsgReqsTimestamp),
    mentionedUs,
    unreadCount,
  };
}

/** Returns a copy with only the attributes that can be saved. Logs unknown ones. */
export function assertValidConversationAttributes(data: ConversationRow): ConversationRow {
  const unknownKeys = findUnknownKeys(data);
  if (unknownKeys.length > 0) {
    log.error(
      `assertValidConversationAttributes: an invalid key was given in the record: ${unknownKeys}`,
    );
  }
  return Object.fromEntries(SAVED_KEYS.filter(key => key in data).map(key => [key, data[key]]));
}

function findUnknownKeys(record: ConversationRow): string[] {
  return Object.keys(record).filter(key => !ALLOWED_KEYS.has(key));
}

function parseStoredList(stored: unknown): string[] {
  // Five characters are too few for a list with an id, so the list is empty.
  if (typeof stored !== 'string' || stored.length <= 5) return [];
  try {
    const parsed: unknown = JSON.parse(stored);
    return Array.isArray(parsed) ? parsed : [];
  } catch (error) {
    log.error('jsonToArray failed:', (error as Error).message);
    return [];
  }
}

/** Converts a stored boolean. Old databases may contain the text 'FALSE'. */
function isStoredTrue(stored: unknown): boolean {
  return Boolean(stored) && stored !== 'FALSE';
}

function readPriority(stored: unknown): number {
  return typeof stored === 'number' ? stored : DEFAULT_PRIORITY;
}

function toFiniteNumber(stored: unknown): number {
  return typeof stored === 'number' && Number.isFinite(stored) ? stored : 0;
}
