/** The full-text index of messages and the triggers that update it. */
import type { Database } from 'better-sqlite3';
import { log } from '../../util/logger';
import { MESSAGES_FTS_TABLE, MESSAGES_TABLE } from './table_names';

export function dropFtsAndTriggers(db: Database): void {
  log.info('dropping fts5 table');
  db.exec(`
    DROP TRIGGER IF EXISTS messages_on_insert;
    DROP TRIGGER IF EXISTS messages_on_delete;
    DROP TRIGGER IF EXISTS messages_on_update;
    DROP TABLE IF EXISTS ${MESSAGES_FTS_TABLE};`);
}

/** Builds the old index, which contains a copy of every text. Only for migrations. */
export function rebuildFtsTable(db: Database): void {
  log.info('rebuildFtsTable');
  db.exec(`
    CREATE VIRTUAL TABLE ${MESSAGES_FTS_TABLE} USING fts5(body);
    INSERT INTO ${MESSAGES_FTS_TABLE}(rowid, body) SELECT rowid, body FROM ${MESSAGES_TABLE};

    CREATE TRIGGER messages_on_insert AFTER INSERT ON ${MESSAGES_TABLE} BEGIN
      INSERT INTO ${MESSAGES_FTS_TABLE}(rowid, body) VALUES (new.rowid, new.body);
    END;
    CREATE TRIGGER messages_on_delete AFTER DELETE ON ${MESSAGES_TABLE} BEGIN
      DELETE FROM ${MESSAGES_FTS_TABLE} WHERE rowid = old.rowid;
    END;
    CREATE TRIGGER messages_on_update AFTER UPDATE ON ${MESSAGES_TABLE}
    WHEN new.body IS NOT old.body BEGIN
      DELETE FROM ${MESSAGES_FTS_TABLE} WHERE rowid = old.rowid;
      INSERT INTO ${MESSAGES_FTS_TABLE}(rowid, body) VALUES (new.rowid, new.body);
    END;`);
  log.info('rebuildFtsTable built');
}

/**
 * Builds the search index. It contains no texts, but reads them from the table of messages by rowid. So
 * rowids must never change, and an entry can only be removed with the same text that was added.
 *
 * Every row is indexed, also without a text. Words are not stemmed, so that incomplete words match.
 */
export function rebuildFtsTableReferencingMessages(db: Database): void {
  const start = performance.now();
  log.info('rebuildFtsTableReferencingMessages');
  const removeOld = `INSERT INTO ${MESSAGES_FTS_TABLE}(${MESSAGES_FTS_TABLE}, rowid, body)
        VALUES ('delete', old.rowid, old.body);`;
  const addNew = `INSERT INTO ${MESSAGES_FTS_TABLE}(rowid, body) VALUES (new.rowid, new.body);`;
  db.exec(`
    CREATE VIRTUAL TABLE ${MESSAGES_FTS_TABLE} USING fts5(
      body, content='${MESSAGES_TABLE}', content_rowid='rowid', tokenize='unicode61', prefix='1 2'
    );
    INSERT INTO ${MESSAGES_FTS_TABLE}(rowid, body) SELECT rowid, body FROM ${MESSAGES_TABLE};

    CREATE TRIGGER messages_on_insert AFTER INSERT ON ${MESSAGES_TABLE} BEGIN
      ${addNew}
    END;
    CREATE TRIGGER messages_on_delete AFTER DELETE ON ${MESSAGES_TABLE} BEGIN
      ${removeOld}
    END;
    CREATE TRIGGER messages_on_update AFTER UPDATE ON ${MESSAGES_TABLE}
    WHEN new.body IS NOT old.body BEGIN
      ${removeOld}
      ${addNew}
    END;`);
  setSecureDelete(db, true);
  log.info(
    `rebuildFtsTableReferencingMessages built in ${Math.round(performance.now() - start)}ms`,
  );
}

/**
 * Sets whether deleting a message also erases its words from the search index at once. Without this, deleting
 * is ten times faster, but the words may stay in the file for months.
 */
export function setSecureDelete(db: Database, isOn: boolean): void {
  db.exec(`INSERT INTO ${MESSAGES_FTS_TABLE}(${MESSAGES_FTS_TABLE}, rank)
    VALUES ('secure-delete', ${isOn ? 1 : 0})`);
}

/** Returns true if there is a search index and it erases deleted words. Indexes of older versions do not. */
export function hasSecureSearchIndex(db: Database): boolean {
  const table = `${MESSAGES_FTS_TABLE}_config`;
  const columns = db.pragma(`table_info(${table})`) as unknown[];
  if (columns.length === 0) return false;
  return db.prepare(`SELECT v FROM ${table} WHERE k = 'secure-delete'`).pluck().get() === 1;
}
