/** Deleting messages, each with the unreadable message that it may stand for. */
import { setImmediate } from 'node:timers/promises';
import type { Database } from 'better-sqlite3';
import { VessaProtos } from '../../../../protos/generated/schema';
import { log } from '../../../util/logger';
import { analyzeQuery, arrayStrToJson, MESSAGES_TABLE, MessageColumns } from '../database_utility';
import { assertGlobalInstance } from '../sql_instance';
import { eraseSomeDeletedWords, leaveWordsForLater } from './erase_words';
import { runInPortions } from './in_portions';
import { removeUnsupportedMessagesForMessagesWhere } from './unsupported_messages';

/** Written into the statement, since only then the index of these messages fits. */
const { EXPIRATION_TIMER_UPDATE } = VessaProtos.DataMessage.Flags;

/** What keeps the main process busy for some 20 ms. */
const PORTION = 12;
const PORTION_OF_MANY = 200;
/** From here on it is quicker to erase the words of all messages together. */
const MANY = 1000;

type Params = Record<string, string | number>;

export function removeMessage(id: string): void {
  if (typeof id !== 'string') {
    throw new Error('removeMessage: only takes single message to delete!');
  }
  removeMessagesWhere(assertGlobalInstance(), 'id = $id', { id });
}

export async function removeMessagesByIds(ids: string[]): Promise<void> {
  if (!Array.isArray(ids)) throw new Error('removeMessagesByIds only allowed an array of strings');
  if (ids.length === 0) throw new Error('removeMessagesByIds: No ids to delete!');
  const start = performance.now();
  if (ids.length < MANY) {
    await runInPortions(ids, PORTION, portion => removeListed(assertGlobalInstance(), portion));
  } else {
    await removeMany(ids);
  }
  const tookMs = Math.round(performance.now() - start);
  log.info(`removeMessagesByIds of length ${ids.length} took ${tookMs}ms`);
}

/** Gives the ids of the deleted messages. */
export async function removeAllMessagesInConversationSentBefore({
  deleteBeforeSeconds,
  conversationId,
}: {
  deleteBeforeSeconds: number;
  conversationId: string;
}): Promise<string[]> {
  const params = { conversationId, beforeMs: deleteBeforeSeconds * 1000 };
  const ids = findIds('conversationId = $conversationId AND sent_at <= $beforeMs', params);
  if (ids.length > 0) await removeMessagesByIds(ids);
  log.info('removeAllMessagesInConversationSentBefore deleted', ids);
  return ids;
}

/** Keeps the newest notice of a changed timer: one for each side of a private chat, else one. */
export function cleanUpExpirationTimerUpdateHistory(
  conversationId: string,
  isPrivate: boolean,
): string[] {
  if (!conversationId) return [];
  const db = assertGlobalInstance();
  const query = `SELECT id, source FROM ${MESSAGES_TABLE}
    WHERE conversationId = $conversationId AND flags = ${EXPIRATION_TIMER_UPDATE}
    ORDER BY ${MessageColumns.coalesceSentAndReceivedAt} DESC`;
  const notices = analyzeQuery(db, query, { conversationId }).all<{ id: string; source: string }>();
  const sides = isPrivate
    ? [...new Set(notices.map(({ source }) => source))].map(side =>
        notices.filter(({ source }) => source === side),
      )
    : [notices];
  const outdated = sides.flatMap(([, ...older]) => older.map(({ id }) => id));
  if (outdated.length > 0) removeListed(db, outdated);
  return outdated;
}

/** The condition is on the table of messages and written here, never taken from a caller's text. */
export function removeMessagesWhere(db: Database, condition: string, params: Params): number {
  return db.transaction(() => {
    removeUnsupportedMessagesForMessagesWhere(db, condition, params);
    return analyzeQuery(db, `DELETE FROM ${MESSAGES_TABLE} WHERE ${condition}`, params).run()
      .changes;
  })();
}

async function removeMany(ids: string[]): Promise<void> {
  await runInPortions(ids, PORTION_OF_MANY, portion => {
    const db = assertGlobalInstance();
    db.transaction(() => leaveWordsForLater(db, () => removeListed(db, portion)))();
  });
  while (eraseSomeDeletedWords(assertGlobalInstance())) await setImmediate();
}

function removeListed(db: Database, ids: string[]): void {
  const condition = 'id IN (SELECT value FROM json_each($ids))';
  removeMessagesWhere(db, condition, { ids: arrayStrToJson(ids) });
}

function findIds(condition: string, params: Params): string[] {
  const query = `SELECT id FROM ${MESSAGES_TABLE} WHERE ${condition}`;
  return analyzeQuery(assertGlobalInstance(), query, params)
    .all<{ id: string }>()
    .map(({ id }) => id);
}
