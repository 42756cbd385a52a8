/** Saves messages. Stores the whole record as JSON, and copies the fields for queries to columns. */
import { VessaProtos } from '../../../../protos/generated/schema';
import type { MessageChange, StoredMessage } from '../../../shared/sql_operations';
import {
  analyzeQuery,
  devAssertValidSQLPayload,
  MESSAGES_TABLE,
  MessageColumns,
  objectToJSON,
  toSqliteBoolean,
} from '../database_utility';
import { assertGlobalInstance } from '../sql_instance';
import { listErasedConversations } from './erase_conversation';
import { getMessagesById } from './find_messages';
import { getExternalFilesForMessage } from './message_files';
import { getUsBlindedInThatServerIfNeeded } from './our_ids';

const COLUMNS = [
  'id',
  'json',
  'unread',
  'expires_at',
  'sent',
  'sent_at',
  'conversationId',
  'received_at',
  'source',
  'hasAttachments',
  'hasFileAttachments',
  'hasVisualMediaAttachments',
  'expireTimer',
  'expirationStartTimestamp',
  'type',
  'body',
  'serverId',
  'serverTimestamp',
  'serverHash',
  'expirationType',
  'flags',
  'messageHash',
  'errors',
  'isDeleted',
  MessageColumns.coalesceSentAndReceivedAt,
  MessageColumns.mentionsUs,
] as const;

/**
 * Saves a new or changed message. Don't use "INSERT OR REPLACE": the row would get a new number, and the
 * search index would still find the old text.
 */
const SAVE = `INSERT INTO ${MESSAGES_TABLE} (${COLUMNS.join(', ')}) VALUES ($${COLUMNS.join(', $')})
  ON CONFLICT(id) DO UPDATE SET ${COLUMNS.filter(name => name !== 'id')
    .map(name => `${name} = excluded.${name}`)
    .join(', ')}`;

/**
 * Deletes a message that moves to another conversation, so that it gets a new row number when it is saved.
 * With the old one, it could be erased together with earlier messages of that conversation.
 */
const LEAVE_CONVERSATION = `DELETE FROM ${MESSAGES_TABLE}
  WHERE id = $id AND conversationId != $conversationId`;

type MessageRow = Record<(typeof COLUMNS)[number], unknown>;

export function saveMessage(message: StoredMessage): string {
  return saveMessages([message])[0];
}

/** Saves all messages, or none if one of them cannot be stored. */
export function saveMessages(messages: StoredMessage[]): string[] {
  if (!messages?.length) return [];
  for (const { id, conversationId } of messages) {
    if (!id) throw new Error('id is required');
    if (!conversationId) throw new Error('conversationId is required');
  }
  const db = assertGlobalInstance();
  db.transaction(() => {
    const ourIds = new Map<string, string | undefined>();
    const erased = listErasedConversations(db);
    for (const message of messages) {
      const { id, conversationId } = message;
      if (erased.includes(conversationId)) {
        analyzeQuery(db, LEAVE_CONVERSATION, { id, conversationId }).run();
      }
      if (!ourIds.has(conversationId)) {
        ourIds.set(conversationId, getUsBlindedInThatServerIfNeeded(conversationId));
      }
      const row = toRow(message, ourIds.get(conversationId));
      devAssertValidSQLPayload(MESSAGES_TABLE, row);
      analyzeQuery(db, SAVE, row).run();
    }
  })();
  return messages.map(({ id }) => id);
}

/** Changes only the given fields of stored messages. Ignores messages that were deleted in the meantime. */
export function updateMessages(changes: MessageChange[]): StoredMessage[] {
  return assertGlobalInstance().transaction(() => {
    const stored = getMessagesById(changes.map(({ id }) => id));
    const messages = new Map(stored.map(message => [message.id, message]));
    for (const change of changes) {
      const message = messages.get(change.id);
      if (message) applyChange(message, change);
    }
    saveMessages(stored);
    return stored;
  })();
}

function applyChange(message: StoredMessage, change: MessageChange): void {
  for (const [field, value] of Object.entries(change)) {
    if (value == null) Reflect.deleteProperty(message, field);
    else Object.assign(message, { [field]: value });
  }
}

function toRow(message: StoredMessage, ourId: string | undefined): MessageRow {
  return {
    id: message.id,
    json: objectToJSON(message),
    unread: message.unread,
    expires_at: message.expires_at ?? null,
    sent: toSqliteBoolean(message.sent),
    sent_at: message.sent_at ?? null,
    conversationId: message.conversationId,
    received_at: message.received_at ?? null,
    source: message.source,
    hasAttachments: hasFiles(message) ? 1 : (message.hasAttachments ?? null),
    hasFileAttachments: message.hasFileAttachments ?? null,
    hasVisualMediaAttachments: message.hasVisualMediaAttachments ?? null,
    expireTimer: message.expireTimer ?? null,
    expirationStartTimestamp: message.expirationStartTimestamp ?? null,
    type: message.type || '',
    body: message.body ?? null,
    serverId: message.serverId ?? null,
    serverTimestamp: message.serverTimestamp ?? null,
    serverHash: null,
    expirationType: message.expirationType ?? null,
    flags: getFlags(message),
    messageHash: message.messageHash ?? null,
    errors: message.errors ?? null,
    isDeleted: message.isDeleted || null,
    sort_timestamp_full: message.serverTimestamp ?? message.sent_at ?? message.received_at ?? null,
    mentions_us: toSqliteBoolean(ourId && message.body?.includes(`@${ourId}`)),
  };
}

/**
 * Returns true if the message has any file. This is stored in a column for the clean-up of files. The
 * record's `hasAttachments` can't be used, because it ignores the image of a link preview.
 */
function hasFiles(message: StoredMessage): boolean {
  return getExternalFilesForMessage(message).length > 0;
}

function getFlags({ expirationTimerUpdate }: StoredMessage): number {
  const isTimerUpdate = Object.keys(expirationTimerUpdate ?? {}).length > 0;
  return isTimerUpdate ? VessaProtos.DataMessage.Flags.EXPIRATION_TIMER_UPDATE : 0;
}
