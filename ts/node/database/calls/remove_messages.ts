/**
 * Deletes messages with their files. Messages that only a newer version of the application can read have their
 * content in another table, from which it is deleted, too.
 */
import { setImmediate } from 'node:timers/promises';
import type { Database } from 'better-sqlite3';
import { VessaProtos } from '../../../../protos/generated/schema';
import type { TimerSetting } from '../../../shared/message_records';
import type { SqlOperations } from '../../../shared/sql_operations';
import { log } from '../../../util/logger';
import { analyzeQuery, arrayStrToJson, MESSAGES_TABLE, MessageColumns } from '../database_utility';
import { assertGlobalInstance } from '../sql_instance';
import { eraseSomeDeletedWords, leaveWordsForLater } from './erase_words';
import { runInPortions } from './in_portions';
import { deleteMessageFiles, getUserDataPath, listFilesOfMessagesWhere } from './message_files';
import { removeUnsupportedMessagesForMessagesWhere } from './unsupported_messages';

/**
 * The flag of notices about a changed timer. Queries contain its value as text. If it were a parameter, the
 * engine would not use the index of these notices.
 */
const { EXPIRATION_TIMER_UPDATE } = VessaProtos.DataMessage.Flags;

/** How many messages are deleted in one step, which takes about 20 ms. */
const PORTION = 12;
const PORTION_OF_MANY = 200;
/**
 * If at least this many messages are deleted, their words are erased from the search index together at the
 * end, which is faster.
 */
const MANY = 1000;

type Params = Record<string, string | number>;

export async function removeMessage(id: string): Promise<void> {
  if (typeof id !== 'string') {
    throw new Error('removeMessage: only takes single message to delete!');
  }
  const db = assertGlobalInstance();
  await deleteMessageFiles(getUserDataPath(db), removeListed(db, [id]));
}

export async function removeMessagesByIds(ids: string[]): Promise<void> {
  if (!Array.isArray(ids)) throw new Error('removeMessagesByIds only allowed an array of strings');
  if (ids.length === 0) throw new Error('removeMessagesByIds: No ids to delete!');
  const start = performance.now();
  const userDataPath = getUserDataPath(assertGlobalInstance());
  const files: string[] = [];
  try {
    if (ids.length < MANY) {
      await runInPortions(ids, PORTION, portion => {
        files.push(...removeListed(assertGlobalInstance(), portion));
      });
    } else {
      await removeMany(ids, files);
    }
  } finally {
    await deleteMessageFiles(userDataPath, files);
  }
  const tookMs = Math.round(performance.now() - start);
  log.info(`removeMessagesByIds of length ${ids.length} took ${tookMs}ms`);
}

/** Deletes the messages of a conversation up to the given time, and returns their ids. */
export async function removeAllMessagesInConversationSentBefore({
  deleteBeforeSeconds,
  conversationId,
  keepsUnsent,
}: Parameters<SqlOperations['removeAllMessagesInConversationSentBefore']>[0]): Promise<string[]> {
  const params = { conversationId, beforeMs: deleteBeforeSeconds * 1000 };
  const exceptUnsent = keepsUnsent
    ? `AND (type != 'outgoing' OR sent IS 1 OR errors IS NOT NULL)`
    : '';
  const ids = findIds(
    `conversationId = $conversationId AND sent_at <= $beforeMs ${exceptUnsent}`,
    params,
  );
  if (ids.length > 0) await removeMessagesByIds(ids);
  log.info('removeAllMessagesInConversationSentBefore deleted', ids);
  return ids;
}

/**
 * Deletes outdated notices about changed timers. Keeps the newest one in a group, and the newest one of each
 * person in a private chat. Of those sent in the same second, keeps the one whose setting also wins in the
 * configuration. With `current`, also deletes notices that name another setting; `source` limits this to those
 * of one person.
 */
export function cleanUpExpirationTimerUpdateHistory(
  conversationId: string,
  isPrivate: boolean,
  current?: TimerSetting & { source?: string },
): string[] {
  if (!conversationId) return [];
  const db = assertGlobalInstance();
  const query = `SELECT id, source, coalesce(expireTimer, 0) AS expireTimer,
      coalesce(expirationType, 'unknown') AS expirationType,
      ${MessageColumns.coalesceSentAndReceivedAt} / 1000 AS seconds FROM ${MESSAGES_TABLE}
    WHERE conversationId = $conversationId AND flags = ${EXPIRATION_TIMER_UPDATE}
    ORDER BY ${MessageColumns.coalesceSentAndReceivedAt} DESC`;
  type Notice = TimerSetting & { id: string; source: string; seconds: number };
  const notices = analyzeQuery(db, query, { conversationId })
    .all<Notice>()
    .sort((a, b) => b.seconds - a.seconds || compareAsStored(b, a));
  const sides = isPrivate
    ? [...new Set(notices.map(({ source }) => source))].map(side =>
        notices.filter(({ source }) => source === side),
      )
    : [notices];
  const isWrong = (notice: Notice) =>
    current &&
    notice.source === (current.source ?? notice.source) &&
    compareAsStored(notice, current) !== 0;
  const outdated = sides
    .flatMap(([newest, ...older]) => (newest && isWrong(newest) ? [newest, ...older] : older))
    .map(({ id }) => id);
  if (outdated.length > 0) removeListed(db, outdated);
  return outdated;
}

/**
 * Compares two settings like the configuration does if two devices change one in the same second: by the
 * number of bytes of the timer, then by the mode, then by the timer.
 */
function compareAsStored(a: TimerSetting, b: TimerSetting): number {
  const countBytes = ({ expireTimer }: TimerSetting) => Math.ceil(Math.log2(expireTimer + 1) / 8);
  const compareModes = () =>
    Number(a.expirationType === 'deleteAfterSend') - Number(b.expirationType === 'deleteAfterSend');
  return countBytes(a) - countBytes(b) || compareModes() || a.expireTimer - b.expireTimer;
}

/** Deletes the messages that match an SQL condition. Never put text of a page into the condition. */
export function removeMessagesWhere(db: Database, condition: string, params: Params): number {
  return db.transaction(() => {
    removeUnsupportedMessagesForMessagesWhere(db, condition, params);
    return analyzeQuery(db, `DELETE FROM ${MESSAGES_TABLE} WHERE ${condition}`, params).run()
      .changes;
  })();
}

async function removeMany(ids: string[], files: string[]): Promise<void> {
  await runInPortions(ids, PORTION_OF_MANY, portion => {
    const db = assertGlobalInstance();
    db.transaction(() =>
      leaveWordsForLater(db, () => {
        files.push(...removeListed(db, portion));
      }),
    )();
  });
  while (eraseSomeDeletedWords(assertGlobalInstance())) await setImmediate();
}

/** Deletes the messages and returns the paths of their files, which the caller has to delete. */
function removeListed(db: Database, ids: string[]): string[] {
  const condition = 'id IN (SELECT value FROM json_each($ids))';
  const params = { ids: arrayStrToJson(ids) };
  return db.transaction(() => {
    // Look up the files only now, because a download may have added one shortly before.
    const files = listFilesOfMessagesWhere(db, condition, params);
    removeMessagesWhere(db, condition, params);
    return files;
  })();
}

function findIds(condition: string, params: Params): string[] {
  const query = `SELECT id FROM ${MESSAGES_TABLE} WHERE ${condition}`;
  return analyzeQuery(assertGlobalInstance(), query, params)
    .all<{ id: string }>()
    .map(({ id }) => id);
}
