/** Opens the database file and brings its schema up to date. */
import { rmSync, statSync } from 'node:fs';
import Database from 'better-sqlite3';
import { log } from '../../../util/logger';
import { keyDatabase } from '../keying';
import {
  dropFtsAndTriggers,
  hasSecureSearchIndex,
  rebuildFtsTableReferencingMessages,
} from '../search_index';
import { SCHEMA_VERSIONS } from './pellam_steps';
import { updateVessaSchema } from './vessa_migrations';
import type { MigrationContext } from './vorn_schema';

/** The vacuum mode in which the engine can return unused pages to the file system in small portions. */
const INCREMENTAL_VACUUM = 2;

/** The size of a database page. A shorter file cannot be opened with any key. */
const PAGE_BYTES = 4096;

/**
 * The cache for decrypted pages. It is four times the default, which makes opening a conversation a third
 * faster.
 */
const CACHE_KIB = 64_000;

/**
 * Opens the database and converts older file formats. Returns null only if the key is wrong. Throws all other
 * errors, so that a full disk is not taken for a wrong password.
 */
export function openAndMigrateDatabase(filePath: string, key: string): Database.Database | null {
  try {
    return openWith(filePath, key, db => {
      switchToWal(db);
      migrateSchemaVersion(db);
    });
  } catch (error) {
    log.error('migrateDatabase: Migration without cipher change failed', describe(error));
    if (!isKeyRefused(error)) throw error;
  }
  if (!isOlderFormat(filePath, key)) {
    if (statSync(filePath).size < PAGE_BYTES) throw new Error('The database file is cut short.');
    return null;
  }
  return openWith(filePath, key, db => {
    upgradeFormat(db, filePath);
    switchToWal(db);
    db.pragma('foreign_keys = OFF');
  });
}

export async function updateSchema(
  db: Database.Database,
  context: MigrationContext,
): Promise<void> {
  const userVersion = readPragma(db, 'user_version') as number;
  const engineVersion = db.prepare('SELECT sqlite_version()').pluck().get() ?? '';
  log.info('updateSchema:');
  log.info(` Current user_version: ${userVersion}`);
  log.info(` Most recent db schema: ${SCHEMA_VERSIONS.length}`);
  log.info(` SQLite version: ${engineVersion}`);
  log.info(` SQLCipher version: ${readPragma(db, 'cipher_version')}`);
  log.info(` (deprecated) schema_version: ${readPragma(db, 'schema_version')}`);
  for (const step of SCHEMA_VERSIONS) step(userVersion, db);
  await updateVessaSchema(db, context);
  restoreIncrementalVacuum(db);
}

/** Tries a simple query. If it fails, checks the encryption of the whole file and returns the problems. */
export function getSQLCipherIntegrityCheck(db: Database.Database): string[] | undefined {
  try {
    if (db.prepare('SELECT COUNT(*) FROM sqlite_master').get()) return undefined;
  } catch (error) {
    log.error('performLightQuery error', describe(error));
  }
  const start = performance.now();
  const rows = db.pragma('cipher_integrity_check') as Array<{ cipher_integrity_check: string }>;
  log.info(`cipher_integrity_check done in ${Math.round(performance.now() - start)}ms`);
  return rows.length > 0 ? rows.map(row => row.cipher_integrity_check) : undefined;
}

/** Very old databases stored their version in `schema_version`. Copies it to `user_version`. */
function migrateSchemaVersion(db: Database.Database): void {
  if ((readPragma(db, 'user_version') as number) > 0) return;
  const schemaVersion = readPragma(db, 'schema_version') as number;
  const newUserVersion = schemaVersion > 18 ? 16 : schemaVersion;
  log.info(
    `migrateSchemaVersion: Migrating from schema_version ${schemaVersion} to user_version ${newUserVersion}`,
  );
  db.pragma(`user_version = ${newUserVersion}`);
}

/** Opens the file with a key and calls `makeReady`. Closes it again if that fails. */
function openWith(
  filePath: string,
  key: string,
  makeReady: (db: Database.Database) => void,
): Database.Database {
  const db = new Database(filePath);
  try {
    keyDatabase(db, key);
    makeReady(db);
    db.pragma('secure_delete = ON');
    db.pragma(`cache_size = -${CACHE_KIB}`);
    return db;
  } catch (error) {
    db.close();
    throw error;
  }
}

function switchToWal(db: Database.Database): void {
  db.pragma('journal_mode = WAL');
  db.pragma('synchronous = FULL');
}

function isOlderFormat(filePath: string, key: string): boolean {
  try {
    openWith(filePath, key, db => {
      db.pragma('cipher_compatibility = 3');
      migrateSchemaVersion(db);
    }).close();
    return true;
  } catch (error) {
    log.error('migrateDatabase: migrateSchemaVersion failed', describe(error));
    if (!isKeyRefused(error)) throw error;
    return false;
  }
}

/** Converts the file to the current format. The engine writes a new file and then replaces the old one. */
function upgradeFormat(db: Database.Database, filePath: string): void {
  // Delete the incomplete file that an interrupted upgrade has left, because a new upgrade would fail
  // otherwise.
  rmSync(`${filePath}-migrated`, { force: true });
  // If this fails, the engine does not say why. Usually the disk has no space for the new file.
  if (readPragma(db, 'cipher_migrate') !== '0') {
    throw new Error('The database could not be written in the current format. Is the disk full?');
  }
}

/**
 * Sets the vacuum mode again, which a format upgrade resets. This may change the row numbers that the search
 * index uses, so the index is dropped first and rebuilt last.
 */
export function restoreIncrementalVacuum(db: Database.Database): void {
  if (readPragma(db, 'auto_vacuum') !== INCREMENTAL_VACUUM) {
    dropFtsAndTriggers(db);
    db.pragma('auto_vacuum = INCREMENTAL');
    db.exec('VACUUM');
  }
  // The index may have been dropped above, or by an earlier start that was interrupted.
  if (hasSecureSearchIndex(db)) return;
  db.transaction(() => {
    dropFtsAndTriggers(db);
    rebuildFtsTableReferencingMessages(db);
  })();
}

function readPragma(db: Database.Database, name: string): unknown {
  return db.pragma(name, { simple: true });
}

function isKeyRefused(error: unknown): boolean {
  return (error as { code?: string }).code === 'SQLITE_NOTADB';
}

function describe(error: unknown): string {
  return (error as Error).message;
}
