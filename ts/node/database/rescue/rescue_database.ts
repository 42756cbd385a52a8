/**
 * Repairs a damaged database. Copies all readable rows to a new file, which replaces the old one. A copy of
 * the old one is kept.
 */
import DatabaseFile, { type Database, type Statement } from 'better-sqlite3';
import { log } from '../../../util/logger';
import { getIdentityKeys } from '../calls/items';
import { keepDamagedFile, makeDatabaseFile } from '../database_files';
import {
  dropFtsAndTriggers,
  MESSAGES_FTS_TABLE,
  MESSAGES_TABLE,
  rebuildFtsTableReferencingMessages,
} from '../database_utility';
import { DatabaseFailure, WrongDatabaseKeyError } from '../failures';
import { keyDatabase } from '../keying';
import { openAndMigrateDatabase, restoreIncrementalVacuum } from '../migrations/pellam_migrations';
import { assertKnownVersion, createSchema } from '../migrations/vessa_migrations';
import { DamagedDatabase, VERSION_TABLE } from './damaged_database';
import { EncryptedPages } from './encrypted_pages';
import type { Row } from './table_pages';

/** Tables that are not copied, because the migrations and triggers of the new file fill them. */
const TABLES_NOT_COPIED = [VERSION_TABLE, 'unsupported_message_stats'];

const ROWS_AT_ONCE = 5000;

interface Table {
  name: string;
  root: number;
}

interface Column {
  name: string;
  type: string;
  pk: number;
}

/** Repairs the database, which must be closed. Returns the number of rescued messages. */
export function rescueDatabase(filePath: string, key: string): number {
  const start = performance.now();
  const pages = new EncryptedPages(filePath, key);
  let messages = 0;
  try {
    if (!pages.isKeyRight()) throw new WrongDatabaseKeyError();
    finishJournal(filePath, key);
    makeDatabaseFile(filePath, newPath => {
      messages = copyInto(newPath, key, new DamagedDatabase(pages));
      keepDamagedFile(filePath);
    });
  } catch (error) {
    if (error instanceof DatabaseFailure) throw error;
    const message = `The damaged database could not be repaired: ${(error as Error).message}`;
    throw new DatabaseFailure(message, 'databaseErrorDamaged', { cause: error });
  } finally {
    pages.close();
  }
  const tookMs = Math.round(performance.now() - start);
  log.warn(`the database was damaged: ${messages} messages saved in ${tookMs}ms`);
  return messages;
}

/** Writes the latest changes from the write-ahead log to the database file. */
function finishJournal(filePath: string, key: string): void {
  const db = new DatabaseFile(filePath);
  try {
    keyDatabase(db, key);
    db.pragma('wal_checkpoint(TRUNCATE)');
  } catch (error) {
    log.warn(
      'writing the journal of the damaged database to its file failed:',
      (error as Error).message,
    );
  } finally {
    db.close();
  }
}

function copyInto(newPath: string, key: string, damaged: DamagedDatabase): number {
  const db = openAndMigrateDatabase(newPath, key);
  if (!db) throw new Error('The new database does not open.');
  try {
    const version = damaged.getVersion();
    assertKnownVersion(version);
    createSchema(db, version);
    restoreIncrementalVacuum(db);
    const tables = listTables(db);
    dropFtsAndTriggers(db);
    // Don't wait for the disk after each write. This is safe, because the file is not used before the last
    // step has written everything to the disk.
    db.pragma('synchronous = OFF');
    for (const table of tables) copyTable(db, table, damaged);
    db.pragma('synchronous = FULL');
    db.transaction(rebuildFtsTableReferencingMessages)(db);

    const messages = db.prepare(`SELECT count(*) FROM ${MESSAGES_TABLE}`).pluck().get() as number;
    if (messages > 0 && !getIdentityKeys(db)) {
      throw new DatabaseFailure('The keys of the account are lost.', 'databaseErrorKeysLost');
    }
    return messages;
  } finally {
    db.close();
  }
}

function listTables(db: Database): Table[] {
  const query = `SELECT name, rootpage AS root FROM sqlite_master
    WHERE type = 'table' AND name NOT LIKE 'sqlite_%' AND name NOT LIKE '${MESSAGES_FTS_TABLE}%'`;
  const tables = db.prepare(query).all() as Table[];
  return tables.filter(({ name }) => !TABLES_NOT_COPIED.includes(name));
}

function copyTable(db: Database, { name, root }: Table, damaged: DamagedDatabase): void {
  const columns = db.pragma(`table_info(${name})`) as Column[];
  const numberColumn = columns.findIndex(({ type, pk }) => type === 'INTEGER' && pk > 0);
  const inserts = new Map<number, Statement>();
  /**
   * Prepares an SQL insert for rows with this many values. Rows from older versions of the application have
   * fewer, so newer columns get their default.
   */
  const prepare = (length: number) => {
    const names = columns.slice(0, length).map(column => `"${column.name}"`);
    const marks = names.map(() => '?');
    return db.prepare(`INSERT OR IGNORE INTO ${name}(rowid, ${names}) VALUES (?, ${marks})`);
  };
  const insertRows = db.transaction((rows: Row[]) => {
    for (const { rowid, values } of rows) {
      // The value of an integer primary key is not part of the row: it is the row number.
      if (numberColumn >= 0) values[numberColumn] = rowid;
      const statement = inserts.get(values.length) ?? prepare(values.length);
      inserts.set(values.length, statement);
      statement.run(rowid, ...values);
    }
  });
  let rows: Row[] = [];
  for (const row of damaged.readTable(name, root)) {
    if (rows.push(row) < ROWS_AT_ONCE) continue;
    insertRows(rows);
    rows = [];
  }
  insertRows(rows);
}
