/** Finds messages by id, server id, sender, time or hash. */
import { VessaProtos } from '../../../../protos/generated/schema';
import type {
  SqlOperations,
  StoredAttachment,
  StoredMessage,
} from '../../../shared/sql_operations';
import { log } from '../../../util/logger';
import {
  analyzeQuery,
  arrayStrToJson,
  MESSAGES_TABLE,
  MessageColumns,
  objectToJSON,
  parseJsonRows,
} from '../database_utility';
import { assertGlobalInstance } from '../sql_instance';
import { exceptErased } from './erase_conversation';

const SORT_TIME = MessageColumns.coalesceSentAndReceivedAt;

type Params = Record<string, string | number>;
type ArgumentOf<Name extends keyof SqlOperations> = Parameters<SqlOperations[Name]>[0];

export function getMessageById(id: string): StoredMessage | null {
  return findMessages(`WHERE id = $id ${exceptErased()}`, { id })[0] ?? null;
}

export function getMessagesById(ids: string[]): StoredMessage[] {
  if (!Array.isArray(ids)) throw new Error('getMessagesById expect an array of strings');
  const condition = `WHERE id IN (SELECT value FROM json_each($ids)) ${exceptErased()}`;
  return findMessages(condition, { ids: arrayStrToJson(ids) });
}

/**
 * Returns our messages since the given time that were neither sent nor marked as failed. Reads all messages
 * since then, so the time should be recent.
 */
export function getOutgoingNeitherSentNorFailed(sinceMs: number): StoredMessage[] {
  return findMessages(
    `WHERE sort_timestamp_full > $sinceMs AND type = 'outgoing' AND sent IS NOT 1 AND errors IS NULL
      ${exceptErased()}`,
    { sinceMs },
  );
}

/**
 * Returns messages with files whose download was never queued. Searches only the messages that were stored
 * last, as many as `newest`.
 */
export function getMessagesWithUnqueuedFiles(newest: number): StoredMessage[] {
  const condition = `WHERE rowid > (SELECT MAX(rowid) FROM ${MESSAGES_TABLE}) - $newest
    AND json LIKE '%"pending":1%' ${exceptErased()}`;
  return findMessages(condition, { newest }).filter(({ attachments = [], preview = [] }) =>
    [...attachments, ...preview.flatMap(({ image }) => image ?? [])].some(isUnqueued),
  );
}

/** Pictures of link previews have no field `pending`. Treat them as if it were true. */
const isUnqueued = ({ path, error, pending = true, downloadJobId }: StoredAttachment): boolean =>
  path === undefined && !error && Boolean(pending) && !downloadJobId;

export function getMessageByServerId(
  conversationId: string,
  serverId: number,
): StoredMessage | null {
  const condition = `WHERE conversationId = $conversationId AND serverId = $serverId
    ${exceptErased()} LIMIT 1`;
  return findMessages(condition, { conversationId, serverId })[0] ?? null;
}

export function getMessageIdsFromServerIds(
  serverIds: Array<string | number>,
  conversationId: string,
): string[] {
  if (!Array.isArray(serverIds)) return [];
  const query = `SELECT id FROM ${MESSAGES_TABLE}
    WHERE serverId IN (SELECT value FROM json_each($serverIds)) AND conversationId = $conversationId`;
  const numbers = serverIds.map(Number).filter(Number.isFinite);
  const params = { serverIds: JSON.stringify(numbers), conversationId };
  return analyzeQuery(assertGlobalInstance(), query, params)
    .all<{ id: string }>()
    .map(({ id }) => id);
}

export function getMessagesBySentAt(sentAt: number): StoredMessage[] {
  const condition = `WHERE sent_at = $sentAt ${exceptErased()} ORDER BY ${SORT_TIME} DESC`;
  return findMessages(condition, { sentAt });
}

export function getMessagesBySenderAndSentAt(
  what: ArgumentOf<'getMessagesBySenderAndSentAt'>,
): StoredMessage[] {
  const condition = `WHERE source = $source AND sent_at = $timestamp ${exceptErased()}`;
  return withoutRepeats(
    what.flatMap(({ source, timestamp }) => findMessages(condition, { source, timestamp })),
  );
}

export function getMessagesByConvoIdAndSentAt(
  what: ArgumentOf<'getMessagesByConvoIdAndSentAt'>,
): StoredMessage[] {
  const condition = `WHERE conversationId = $convoId AND sent_at = $sentAt ${exceptErased()}`;
  return withoutRepeats(
    what.flatMap(({ convoId, sentAt }) => findMessages(condition, { convoId, sentAt })),
  );
}

export function getAllMessagesWithAttachmentsInConversationSentBefore({
  deleteAttachBeforeSeconds,
  conversationId,
}: ArgumentOf<'getAllMessagesWithAttachmentsInConversationSentBefore'>): StoredMessage[] {
  const condition = `WHERE conversationId = $conversationId AND hasAttachments = 1
    AND sent_at <= $beforeMs`;
  const params = { conversationId, beforeMs: deleteAttachBeforeSeconds * 1000 };
  return findMessages(condition, params).filter(({ attachments }) =>
    attachments?.some(isUserVisibleFile),
  );
}

export function findAllMessageFromSendersInConversation({
  groupPk,
  toRemove,
  signatureTimestamp,
}: ArgumentOf<'findAllMessageFromSendersInConversation'>): StoredMessage[] {
  if (!groupPk || !toRemove?.length) return [];
  // Name the index, since the engine may otherwise read all messages of all conversations.
  const condition = `INDEXED BY messages_duplicate_check
    WHERE source IN (SELECT value FROM json_each($senders))
      AND conversationId = $groupPk AND sent_at <= $signatureTimestamp`;
  const params = { groupPk, signatureTimestamp, senders: arrayStrToJson(toRemove) };
  return findMessages(condition, params);
}

export function findAllMessageHashesInConversation({
  groupPk,
  messageHashes,
}: ArgumentOf<'findAllMessageHashesInConversation'>): StoredMessage[] {
  if (!groupPk || !messageHashes?.length) return [];
  const condition = `WHERE messageHash IN (SELECT value FROM json_each($hashes))
    AND +conversationId = $groupPk`;
  return findMessages(condition, { groupPk, hashes: arrayStrToJson(messageHashes) });
}

export function findAllMessageHashesInConversationMatchingAuthor({
  author,
  ...what
}: ArgumentOf<'findAllMessageHashesInConversationMatchingAuthor'>): StoredMessage[] {
  if (!author) return [];
  return findAllMessageHashesInConversation(what).filter(({ source }) => source === author);
}

/**
 * Returns the notices to the group that we could not send. They report changes of the group, including its
 * timer for disappearing messages.
 */
export function fetchAllGroupUpdateFailedMessage(groupPk: string): StoredMessage[] {
  if (!groupPk) return [];
  const condition = `WHERE conversationId = $groupPk AND errors IS NOT NULL
    AND (json ->> '$.group_update' IS NOT NULL OR json ->> '$.expirationTimerUpdate' IS NOT NULL)`;
  return findMessages(condition, { groupPk });
}

/** Returns those of the given community messages that are not stored yet. */
export function filterAlreadyFetchedOpengroupMessage<
  Entry extends { sender: string; serverTimestamp: number },
>(entries: Entry[]): Entry[] {
  if (!entries?.length) return [];
  const pairs = entries.map(({ sender, serverTimestamp }) => ({ sender, serverTimestamp }));
  // Use the index of the sort time, which equals the server time here. An index on senders would return all
  // messages that a sender ever wrote.
  const query = `SELECT messages.source, messages.serverTimestamp
    FROM json_each($pairs) AS pair CROSS JOIN ${MESSAGES_TABLE} AS messages
    WHERE messages.${SORT_TIME} = pair.value ->> '$.serverTimestamp'
      AND messages.serverTimestamp = pair.value ->> '$.serverTimestamp'
      AND +messages.source = pair.value ->> '$.sender' ${exceptErased()}`;
  const known = new Set(
    analyzeQuery(assertGlobalInstance(), query, { pairs: objectToJSON(pairs) })
      .all<{ source: string; serverTimestamp: number }>()
      .map(({ source, serverTimestamp }) => `${source}:${serverTimestamp}`),
  );
  return entries.filter(({ sender, serverTimestamp }) => {
    const isKnown = known.has(`${sender}:${serverTimestamp}`);
    if (isKnown) {
      log.info(
        `filtering out already received tolvan message from ${sender} at ${serverTimestamp}`,
      );
    }
    return !isKnown;
  });
}

/** Returns the messages that match `condition`, the part of the SQL query after the table's name. */
export function findMessages(condition: string, params: Params): StoredMessage[] {
  const db = assertGlobalInstance();
  const query = `SELECT json FROM ${MESSAGES_TABLE} ${condition}`;
  return parseJsonRows<StoredMessage>(analyzeQuery(db, query, params).all<{ json: string }>());
}

function withoutRepeats(messages: StoredMessage[]): StoredMessage[] {
  return [...new Map(messages.map(message => [message.id, message])).values()];
}

/** Returns false for voice notes, which the list of files does not show. */
function isUserVisibleFile({ path, flags, thumbnail, screenshot }: StoredAttachment): boolean {
  const isVoiceNote = ((flags ?? 0) & VessaProtos.AttachmentPointer.Flags.VOICE_MESSAGE) !== 0;
  return Boolean((path && !isVoiceNote) || thumbnail?.path || screenshot?.path);
}
