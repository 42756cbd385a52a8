/*
 * Drops one obsolete column from the conversations table and leaves databases without it
 * unchanged, so it can run repeatedly.
 */
import type { Database } from 'better-sqlite3';
import { log } from '../../../util/logger';
import { CONVERSATIONS_TABLE } from '../table_names';

/** Removes the column `friendRequestStatus`, which only some old databases have. */
export function dropFriendRequestStatus(db: Database): void {
  const columns = db.pragma(`table_info(${CONVERSATIONS_TABLE})`) as Array<{ name: string }>;
  // SQLite has no `IF EXISTS` for dropping a column, so the statement would fail without this
  // check.
  if (!columns.some(({ name }) => name === 'friendRequestStatus')) return;
  log.info('found column friendRequestStatus. Dropping it');
  db.exec(`ALTER TABLE ${CONVERSATIONS_TABLE} DROP COLUMN friendRequestStatus;`);
}
