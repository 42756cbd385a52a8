/** Opens, keys anew, closes and erases the one database of the main process. */
import type { Database } from 'better-sqlite3';
import type { Deployment } from '../../shared/deployment';
import { isDebugMode } from '../../util/env_vars';
import { log } from '../../util/logger';
import {
  cleanUpInvalidConversationIds,
  cleanUpOldOpengroupsOnStart,
  cleanUpUnreadExpiredDaRMessages,
  cleanUpUnusedNodeForKeyEntriesOnStart,
} from './calls/clean_up_at_start';
import { getConversationCount } from './calls/conversations';
import { getMessageCount } from './calls/count_messages';
import { createOrUpdateItem, getItemById, PASSWORD_HASH_ITEM, removeItemById } from './calls/items';
import { printDbStats } from './calls/table_statistics';
import {
  getDatabaseFilePath,
  hasDatabaseContent,
  removeDatabaseFiles,
  setDatabasePaths,
} from './database_files';
import { DBVacuumManager, type WindowFocus } from './db_vacuum_manager';
import { rekeyDatabase } from './keying';
import {
  getSQLCipherIntegrityCheck,
  openAndMigrateDatabase,
  updateSchema,
} from './migrations/pellam_migrations';
import {
  assertGlobalInstance,
  closeDbInstance,
  initDbInstanceWith,
  isInstanceInitialized,
  releaseDbInstance,
} from './sql_instance';

const GRACEFUL_SHUTDOWN_ITEM = 'lastShutdownWasGraceful';

export interface OpeningOptions {
  /** the user-data folder */
  configDir: string;
  /** the stored random key, or the password as typed */
  key: string;
  /** the user can try again: a failure is thrown, and a missing file is one */
  passwordAttempt?: boolean;
  /** tells the user of any other failure and ends the application */
  showFailure?: (error: Error) => Promise<void>;
  community?: Pick<Deployment, 'TOLVAN_DOMAIN' | 'TOLVAN_LEGACY_IP'>;
  windows?: WindowFocus;
}

/** The key is not the database's: the one failure that means "wrong password". */
export class WrongDatabaseKeyError extends Error {
  override name = 'WrongDatabaseKeyError';
}

let vacuumManager: DBVacuumManager | null = null;
let isOpening = false;
/** What the open handle was opened with; a failed change of the key goes back to it. */
let opened: Pick<OpeningOptions, 'key' | 'windows'> | null = null;

/** False when the failure was shown and the application is ending. */
export async function initializeSql(options: OpeningOptions): Promise<boolean> {
  const { configDir, key, passwordAttempt, showFailure } = options;
  if (isOpening || isInstanceInitialized()) throw new Error('Cannot initialize more than once!');
  if (typeof configDir !== 'string') throw new Error('initialize: configDir is required!');
  if (typeof key !== 'string') throw new Error('initialize: key is required!');

  isOpening = true;
  try {
    await openAndPublish(options);
    return true;
  } catch (error) {
    log.error('error', (error as Error).stack);
    stopVacuumManager();
    ignoreFailure(closeDbInstance);
    if (passwordAttempt || !showFailure) throw error;
    await showFailure(error as Error);
    return false;
  } finally {
    isOpening = false;
  }
}

export function close(): void {
  ignoreFailure(() => setGracefulLastShutdown(assertGlobalInstance(), true));
  stopVacuumManager();
  opened = null;
  closeDbInstance();
}

export function removeDB(configDir?: string): void {
  if (isInstanceInitialized()) throw new Error('removeDB: Cannot erase database when it is open!');
  const filePath = getDatabaseFilePath() ?? (configDir && setDatabasePaths(configDir));
  if (filePath) removeDatabaseFiles(filePath);
}

/**
 * On a full disk the engine may report success and go on writing with a key that the file doesn't
 * have, which ruins it. So nothing more is written through this handle: a new one shows which key
 * the file has.
 */
export function setSQLPassword(password: string): void {
  const filePath = getDatabaseFilePath();
  if (!isInstanceInitialized() || !opened || !filePath) {
    throw new Error('setSQLPassword: db is not initialized');
  }
  const { key: formerKey, windows } = opened;
  let failure = new Error('The database could not be encrypted anew. Is the disk full?');
  const attempt = <T>(run: () => T): T | null => {
    try {
      return run();
    } catch (error) {
      failure = error as Error;
      return null;
    }
  };
  stopVacuumManager();
  attempt(() => rekeyDatabase(assertGlobalInstance(), password));
  attempt(() => releaseDbInstance()?.close());

  for (const key of [password, formerKey]) {
    const db = attempt(() => openAndMigrateDatabase(filePath, key));
    if (!db) continue;
    publish(db, { key, windows });
    if (key === password) return;
    break;
  }
  throw failure;
}

export function getPasswordHash(): string | null {
  return (getItemById(PASSWORD_HASH_ITEM)?.value as string | undefined) ?? null;
}

export function savePasswordHash(hash: string | null | undefined): void {
  if (!hash) {
    removePasswordHash();
    return;
  }
  createOrUpdateItem({ id: PASSWORD_HASH_ITEM, value: hash });
}

export function removePasswordHash(): void {
  removeItemById(PASSWORD_HASH_ITEM);
}

async function openAndPublish({
  configDir,
  key,
  passwordAttempt,
  community,
  windows,
}: OpeningOptions): Promise<void> {
  const filePath = setDatabasePaths(configDir);
  if (passwordAttempt && !hasDatabaseContent(filePath)) {
    throw new Error(`The database is missing: ${filePath}`);
  }
  const db = openAndMigrateDatabase(filePath, key);
  if (!db) throw new WrongDatabaseKeyError('db is not set');
  try {
    await updateSchema(db, {
      communityDomain: community?.TOLVAN_DOMAIN ?? '',
      formerCommunityAddress: community?.TOLVAN_LEGACY_IP ?? '',
    });
    assertIntegrity(db);
  } catch (error) {
    db.close();
    throw error;
  }
  publish(db, { key, windows });
  setGracefulLastShutdown(db, false);
  logCounts('before');
  cleanUpInvalidConversationIds();
  cleanUpOldOpengroupsOnStart();
  cleanUpUnusedNodeForKeyEntriesOnStart();
  cleanUpUnreadExpiredDaRMessages();
  printDbStats();
  logCounts('after');
}

function publish(db: Database, options: NonNullable<typeof opened>): void {
  initDbInstanceWith(db);
  opened = options;
  vacuumManager = new DBVacuumManager(db, options.windows);
}

function assertIntegrity(db: Database): void {
  const cipherProblems = getSQLCipherIntegrityCheck(db);
  if (cipherProblems) {
    log.error('Database cipher integrity check failed:', cipherProblems);
    throw new Error(`Cipher integrity check failed: ${cipherProblems}`);
  }
  const problem = getSQLIntegrityCheck(db);
  if (problem) {
    log.error('Database integrity check failed:', problem);
    throw new Error(`Integrity check failed: ${problem}`);
  }
}

/** Reads the whole file, so only after an end that did not close it. */
function getSQLIntegrityCheck(db: Database): string | undefined {
  if (wasLastShutdownGraceful(db)) {
    log.info('last shutdown was graceful, not running quick_check');
    return undefined;
  }
  log.info('last shutdown was not graceful, running quick_check...');
  const start = performance.now();
  const result = db.pragma('quick_check', { simple: true }) as string;
  log.info(`quick_check done in ${Math.round(performance.now() - start)}ms`);
  return result === 'ok' ? undefined : result;
}

function wasLastShutdownGraceful(db: Database): boolean {
  const value = getItemById(GRACEFUL_SHUTDOWN_ITEM, db)?.value;
  if (isDebugMode()) log.info(`lastShutdownWasGraceful: ${value}`);
  return value === true;
}

function setGracefulLastShutdown(db: Database, value: boolean): void {
  if (isDebugMode()) log.info(`setGracefulLastShutdown with ${value}`);
  createOrUpdateItem({ id: GRACEFUL_SHUTDOWN_ITEM, value }, db);
}

function stopVacuumManager(): void {
  ignoreFailure(() => vacuumManager?.cleanup());
  vacuumManager = null;
}

function logCounts(when: 'before' | 'after'): void {
  log.info(`total message count ${when} cleaning: ${getMessageCount()}`);
  log.info(`total conversation count ${when} cleaning: ${getConversationCount()}`);
}

/** For what may already be gone, where the next step has to run all the same. */
function ignoreFailure(run: () => void): void {
  try {
    run();
  } catch {}
}
