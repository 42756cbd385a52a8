/**
 * Erases the words of deleted messages from the search index. For a single message, this takes ten times as
 * long as the deletion. So after many deletions, the words are erased together.
 */
import type { Database } from 'better-sqlite3';
import { analyzeQuery, MESSAGES_FTS_TABLE } from '../database_utility';
import { setSecureDelete } from '../search_index';
import { createOrUpdateItem, getItemById, removeItemById } from './items';

/** The id of an item that exists while the search index may still contain words of deleted messages. */
const WORDS_LEFT_ITEM = 'deleted-words-left';

/** How many pages of the search index are merged in one step, which takes about 10 ms. */
const PAGES_AT_ONCE = 50;

/** Databases in which `eraseSomeDeletedWords` has begun to merge the search index. */
const merging = new WeakSet<Database>();

/**
 * Calls `removeMessages` without erasing the messages' words from the search index. Call it inside a
 * transaction. Afterwards call `eraseSomeDeletedWords` until that returns false.
 */
export function leaveWordsForLater(db: Database, removeMessages: () => void): void {
  if (!getItemById(WORDS_LEFT_ITEM)) createOrUpdateItem({ id: WORDS_LEFT_ITEM, value: true });
  merging.delete(db);
  setSecureDelete(db, false);
  removeMessages();
  setSecureDelete(db, true);
}

/**
 * Merges a part of the search index, which removes deleted words. Returns false when no deleted word is left.
 */
export function eraseSomeDeletedWords(db: Database): boolean {
  if (!getItemById(WORDS_LEFT_ITEM)) return false;
  const before = countChanges(db);
  // A negative number of pages starts merging the whole index. Later calls continue with a positive number.
  const pages = merging.has(db) ? PAGES_AT_ONCE : -PAGES_AT_ONCE;
  merging.add(db);
  db.exec(
    `INSERT INTO ${MESSAGES_FTS_TABLE}(${MESSAGES_FTS_TABLE}, rank) VALUES ('merge', ${pages})`,
  );
  // SQLite reports fewer than two changes if the search index had nothing left to merge. Then all deleted
  // words are gone.
  if (countChanges(db) - before >= 2) return true;
  merging.delete(db);
  removeItemById(WORDS_LEFT_ITEM);
  return false;
}

function countChanges(db: Database): number {
  return (
    analyzeQuery(db, 'SELECT total_changes() AS count', {}).get<{ count: number }>()?.count ?? 0
  );
}
