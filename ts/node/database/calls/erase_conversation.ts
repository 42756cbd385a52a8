/**
 * Erases all messages of a conversation in the background, and continues after a restart. The messages are
 * hidden at once.
 *
 * A special row in the messages table, the mark, says which messages to erase: those of its conversation with
 * lower row numbers. New messages get higher numbers, because the mark stays in the table until the end.
 */
import { setTimeout } from 'node:timers/promises';
import type { Database } from 'better-sqlite3';
import { log } from '../../../util/logger';
import { analyzeQuery, MESSAGES_TABLE } from '../database_utility';
import { assertGlobalInstance, isInstanceInitialized } from '../sql_instance';
import { eraseSomeDeletedWords, leaveWordsForLater } from './erase_words';
import { deleteMessageFiles, getUserDataPath, listFilesOfMessagesWhere } from './message_files';
import { removeMessagesWhere } from './remove_messages';

/**
 * To erase a conversation, a row is added to the table of messages as a mark. It has this text in the column
 * `conversationId`.
 */
const MARK = 'erased-conversation';

const LISTED = 'rowid IN (SELECT value FROM json_each($rows))';
const LONGEST_PORTION_MS = 10;
const MESSAGES_AT_ONCE = 50;

/**
 * For each open database, the conversations that are being erased. The number is a row: messages in earlier
 * rows are erased, newer ones are kept.
 */
const marksOfDatabase = new WeakMap<Database, Map<string, number>>();
let isErasing = false;

/**
 * Hides all messages of the conversation and starts to erase them. Short conversations are erased at once.
 */
export function removeAllMessagesInConversation(conversationId: string): void {
  if (!conversationId) return;
  const db = assertGlobalInstance();
  const row = db.transaction(() => {
    removeMark(db, conversationId);
    const query = `INSERT INTO ${MESSAGES_TABLE} (id, json, conversationId, source)
      VALUES ($id, '{}', $mark, $conversationId)`;
    const params = { id: getMarkId(conversationId), mark: MARK, conversationId };
    return Number(analyzeQuery(db, query, params).run().lastInsertRowid);
  })();
  findMarks(db).set(conversationId, row);
  void continueErasing();
}

/**
 * Returns the SQL condition for messages of `$conversationId` that are not being erased. Use it in all
 * queries for the messages of a conversation.
 */
export function inConversation(conversationId: string, db = assertGlobalInstance()): string {
  const markRow = findMarks(db).get(conversationId);
  if (markRow === undefined) return 'conversationId = $conversationId';
  // The plus sign keeps the engine from using the index by conversation. So it searches by row number, and
  // reads only new rows, not those that are being erased.
  return `rowid > ${markRow} AND +conversationId = $conversationId`;
}

/**
 * Returns the SQL condition that excludes messages being erased, for queries over all conversations. `row` is
 * the message's row number in SQL.
 */
export function exceptErased(row = `${MESSAGES_TABLE}.rowid`): string {
  if (findMarks(assertGlobalInstance()).size === 0) return '';
  // The plus sign keeps the engine from using the index by author. A chat partner's messages have the same
  // `source` as the mark of their chat, and there may be thousands.
  return `AND NOT EXISTS (SELECT 1 FROM ${MESSAGES_TABLE} AS found JOIN ${MESSAGES_TABLE} AS mark
      ON mark.conversationId = '${MARK}' AND +mark.source = found.conversationId
    WHERE found.rowid = ${row} AND mark.rowid > found.rowid)`;
}

/**
 * Forgets which conversations are being erased. Call it after deleting all messages. Otherwise new messages,
 * which get the same row numbers, would be erased.
 */
export function forgetErasedConversations(db: Database): void {
  marksOfDatabase.delete(db);
}

export function listErasedConversations(db: Database): string[] {
  return [...findMarks(db).keys()];
}

/** Continues to erase messages in the background. Call it after each opening of the database. */
export async function continueErasing(): Promise<void> {
  if (isErasing) return;
  isErasing = true;
  try {
    while (isInstanceInitialized()) {
      const start = performance.now();
      if (!(await eraseSomeMore())) break;
      // Pause as long as the last step took, so that the main process has half of the time for other work.
      await setTimeout(performance.now() - start);
    }
  } catch (error) {
    log.error('erasing messages failed, the next start continues:', (error as Error).stack);
  } finally {
    isErasing = false;
  }
}

/** Erases some messages or files. Returns false if there is nothing left to erase. */
async function eraseSomeMore(): Promise<boolean> {
  const db = assertGlobalInstance();
  const [mark] = findMarks(db);
  if (!mark) return eraseSomeDeletedWords(db);
  // Delete the files before the rows. If the application ends in between, the rows still name the files.
  const rowsWithFiles = findRows(db, mark, 'AND hasAttachments = 1');
  if (rowsWithFiles.length > 0) {
    const userDataPath = getUserDataPath(db);
    const files = listFiles(db, rowsWithFiles);
    await deleteMessageFiles(userDataPath, files);
    // While the files were being deleted, the database may have been closed or emptied. New messages may now have
    // the numbers of these rows, so don't delete the rows. The next call searches again.
    if (!db.open || !findMarks(db).has(mark[0])) return true;
    const late = db.transaction(() => {
      const all = listFiles(db, rowsWithFiles);
      removeRows(db, rowsWithFiles);
      return all.filter(file => !files.includes(file));
    })();
    // Also delete files that were downloaded while the files above were being deleted.
    await deleteMessageFiles(userDataPath, late);
  } else if (db.transaction(() => removePortion(db, mark))()) {
    findMarks(db).delete(mark[0]);
  }
  return true;
}

/**
 * Erases as many messages of the conversation as it can in a few milliseconds. When none is left, removes the
 * mark that asks for the erasing, and returns true.
 */
function removePortion(db: Database, mark: [string, number]): boolean {
  for (const endAt = performance.now() + LONGEST_PORTION_MS; performance.now() < endAt; ) {
    const rows = findRows(db, mark);
    removeRows(db, rows);
    if (rows.length === MESSAGES_AT_ONCE) continue;
    removeMark(db, mark[0]);
    return true;
  }
  return false;
}

function removeRows(db: Database, rows: number[]): void {
  const remove = () => removeMessagesWhere(db, LISTED, { rows: JSON.stringify(rows) });
  // If there are only a few messages, erase their words from the search index immediately. Merging the whole
  // index later would take longer.
  if (rows.length < MESSAGES_AT_ONCE) remove();
  else leaveWordsForLater(db, remove);
}

const listFiles = (db: Database, rows: number[]) =>
  listFilesOfMessagesWhere(db, LISTED, { rows: JSON.stringify(rows) });

function findRows(db: Database, [conversationId, markRow]: [string, number], condition = '') {
  const query = `SELECT rowid AS row FROM ${MESSAGES_TABLE}
    WHERE conversationId = $conversationId AND +rowid < $markRow ${condition} LIMIT $limit`;
  const params = { conversationId, markRow, limit: MESSAGES_AT_ONCE };
  return analyzeQuery(db, query, params)
    .all<{ row: number }>()
    .map(({ row }) => row);
}

function findMarks(db: Database): Map<string, number> {
  const known = marksOfDatabase.get(db);
  if (known) return known;
  const query = `SELECT source, rowid AS row FROM ${MESSAGES_TABLE} WHERE conversationId = $mark`;
  const stored = analyzeQuery(db, query, { mark: MARK }).all<{ source: string; row: number }>();
  const marks = new Map(stored.map(({ source, row }) => [source, row]));
  marksOfDatabase.set(db, marks);
  return marks;
}

function removeMark(db: Database, conversationId: string): void {
  removeMessagesWhere(db, 'id = $id', { id: getMarkId(conversationId) });
}

function getMarkId(conversationId: string): string {
  return `${MARK} ${conversationId}`;
}
