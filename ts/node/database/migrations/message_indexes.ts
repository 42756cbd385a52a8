import type { Database } from 'better-sqlite3';
import { VessaProtos } from '../../../../protos/generated/schema';
import { MESSAGES_TABLE } from '../table_names';

/** Indexes that are deleted, because the ones below replace them or no query uses them. */
const SUPERSEDED = [
  'messages_conversationId',
  'messages_conversation',
  'messages_unread',
  'messages_unread_by_conversation',
  'messages_conversation_unread',
  'messages_expires_at',
  'messages_expiring_index',
  'messages_expiring_timer_outgoing_index',
  'messages_without_timer',
  'messages_hasAttachments',
  'messages_hasFileAttachments',
  'messages_hasVisualMediaAttachments',
  'messages_convo_serverID',
  'messages_serverHash',
  'messages_DaR_unread_sent_at',
  'messages_t_messageHash_author',
  'messages_t_messageHash_author_convoId',
  'messages_mentionsUs_index',
];

const { EXPIRATION_TIMER_UPDATE } = VessaProtos.DataMessage.Flags;

/**
 * The indexes and their definitions. Most contain only the rows that one query needs, so saving a message
 * changes few of them.
 */
const INDEXES = {
  messages_conversation_type: '(conversationId, type)',
  messages_mentionsUs_index:
    '(conversationId, unread, mentions_us, sort_timestamp_full) WHERE unread = 1 AND mentions_us = 1',
  messages_community_senders:
    "(conversationId, source, sort_timestamp_full DESC) WHERE conversationId >= 'http'",
  messages_with_attachments: '(conversationId, sent_at) WHERE hasAttachments = 1',
  messages_with_media:
    '(conversationId, sort_timestamp_full DESC) WHERE hasVisualMediaAttachments = 1',
  messages_with_files: '(conversationId, sort_timestamp_full DESC) WHERE hasFileAttachments = 1',
  messages_timer_changes: `(conversationId, sort_timestamp_full DESC) WHERE flags = ${EXPIRATION_TIMER_UPDATE}`,
  messages_with_errors: '(conversationId) WHERE errors IS NOT NULL',
  messages_server_id: '(serverId, conversationId) WHERE serverId IS NOT NULL',
  messages_expiring: '(expires_at) WHERE expires_at IS NOT NULL',
  messages_sent_without_expiry:
    "(expireTimer) WHERE expires_at IS NULL AND type = 'outgoing' AND expireTimer > 0",
  messages_unread_disappearing: "(sent_at) WHERE expirationType = 'deleteAfterRead' AND unread = 1",
};

/**
 * Replaces most indexes of the messages by smaller ones. Each index slows down saving, and if two fit a
 * query, the engine may choose the slower one.
 */
export function refineMessageIndexes(db: Database): void {
  for (const name of SUPERSEDED) db.exec(`DROP INDEX IF EXISTS ${name}`);
  for (const [name, content] of Object.entries(INDEXES)) {
    db.exec(`CREATE INDEX ${name} ON ${MESSAGES_TABLE}${content}`);
  }
}
