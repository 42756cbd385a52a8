/** Opens, closes, deletes and re-encrypts the database of the main process. */
import { existsSync } from 'node:fs';
import type { Deployment } from '../../shared/deployment';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import {
  cleanUpInvalidConversationIds,
  cleanUpOldOpengroupsOnStart,
  cleanUpUnreadExpiredDaRMessages,
  cleanUpUnusedNodeForKeyEntriesOnStart,
  readLastNetworkTime,
} from './calls/clean_up_at_start';
import { getConversationCount } from './calls/conversations';
import { getMessageCount } from './calls/count_messages';
import { continueErasing } from './calls/erase_conversation';
import { createOrUpdateItem, getItemById, PASSWORD_HASH_ITEM, removeItemById } from './calls/items';
import { printDbStats } from './calls/table_statistics';
import {
  getDatabaseFilePath,
  hasDatabaseContent,
  makeDatabaseFile,
  removeDamagedFiles,
  removeDatabaseFiles,
  setDatabasePaths,
} from './database_files';
import { DatabaseFailure, isDamage, WrongDatabaseKeyError } from './failures';
import { assertIntegrity, setGracefulLastShutdown } from './integrity';
import { rekeyDatabase } from './keying';
import { expectNoDamage, isKnownToBeDamaged } from './mend_damage';
import { openAndMigrateDatabase, updateSchema } from './migrations/pellam_migrations';
import {
  closeForGood,
  closeHandle,
  getHandleOptions,
  type HandleOptions,
  ignoreFailure,
  publishHandle,
} from './open_handle';
import { rescueDatabase } from './rescue/rescue_database';
import { assertGlobalInstance, isInstanceInitialized } from './sql_instance';

/**
 * Copies of damaged databases are deleted after this time, because they contain messages that the user has
 * deleted since.
 */
const DAMAGED_KEPT_MS = 30 * DURATION.DAYS;

interface OpeningOptions extends HandleOptions {
  /** The user-data folder. */
  configDir: string;
  /**
   * True if the user has typed a password and can try again. Errors are then thrown and not shown, and a
   * missing database is an error. Otherwise a new one is created.
   */
  passwordAttempt?: boolean;
  /** Shows the error to the user and ends the application. Not called for a `passwordAttempt`. */
  showFailure?: (error: Error) => Promise<void>;
  community?: Pick<Deployment, 'TOLVAN_DOMAIN' | 'TOLVAN_LEGACY_IP'>;
}

let isOpening = false;

/** Opens the database. Resolves to false if that has failed and `showFailure` has shown the error. */
export async function initializeSql(options: OpeningOptions): Promise<boolean> {
  const { configDir, key, passwordAttempt, showFailure } = options;
  if (isOpening || isInstanceInitialized()) throw new Error('Cannot initialize more than once!');
  if (typeof configDir !== 'string') throw new Error('initialize: configDir is required!');
  if (typeof key !== 'string') throw new Error('initialize: key is required!');

  isOpening = true;
  try {
    await openEvenIfDamaged(options);
    return true;
  } catch (error) {
    log.error('error', (error as Error).stack);
    ignoreFailure(closeForGood);
    if (passwordAttempt || !showFailure) throw error;
    await showFailure(error as Error);
    return false;
  } finally {
    isOpening = false;
  }
}

export function close(): void {
  ignoreFailure(() => setGracefulLastShutdown(assertGlobalInstance(), !isKnownToBeDamaged()));
  closeForGood();
}

export function removeDB(configDir?: string): void {
  if (isInstanceInitialized()) throw new Error('removeDB: Cannot erase database when it is open!');
  const filePath = getDatabaseFilePath() ?? (configDir && setDatabasePaths(configDir));
  if (filePath) removeDatabaseFiles(filePath);
}

/**
 * Sets a new key for the file, then opens it again. On a full disk the engine may report success although the
 * file still has the old key. Writing through the same handle would then destroy the file.
 */
export function setSQLPassword(password: string): void {
  const filePath = getDatabaseFilePath();
  const former = getHandleOptions();
  if (!isInstanceInitialized() || !former || !filePath) {
    throw new Error('setSQLPassword: db is not initialized');
  }
  let failure = new Error('The database could not be encrypted anew. Is the disk full?');
  const attempt = <T>(run: () => T): T | null => {
    try {
      return run();
    } catch (error) {
      failure = error as Error;
      return null;
    }
  };
  attempt(() => rekeyDatabase(assertGlobalInstance(), password));
  attempt(closeHandle);

  for (const key of [password, former.key]) {
    const db = attempt(() => openAndMigrateDatabase(filePath, key));
    if (!db) continue;
    publishHandle(db, { ...former, key });
    if (key !== password) break;
    // Delete the copies of damaged databases: they are still encrypted with the old key, which may be stored
    // unencrypted.
    removeDamagedFiles(filePath);
    return;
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

async function openEvenIfDamaged(options: OpeningOptions): Promise<void> {
  try {
    await openAndPublish(options);
    return;
  } catch (error) {
    // Also repair the file if the key seems wrong: the engine reports the same error if the first page is
    // damaged.
    if (!isDamage(error) && !(error instanceof WrongDatabaseKeyError)) throw error;
    log.error('the database does not open:', (error as Error).message);
  }
  ignoreFailure(closeForGood);
  const savedMessages = rescueDatabase(setDatabasePaths(options.configDir), options.key);
  await openAndPublish(options);
  options.showRescue?.(savedMessages);
}

async function openAndPublish(options: OpeningOptions): Promise<void> {
  const { configDir, key, passwordAttempt, community } = options;
  const filePath = setDatabasePaths(configDir);
  if (!hasDatabaseContent(filePath)) {
    if (passwordAttempt || existsSync(filePath)) {
      throw new DatabaseFailure(`The database is missing: ${filePath}`, 'databaseErrorMissing');
    }
    makeDatabaseFile(filePath, newPath => openAndMigrateDatabase(newPath, key)?.close());
  }
  const db = openAndMigrateDatabase(filePath, key);
  if (!db) throw new WrongDatabaseKeyError();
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
  publishHandle(db, options);
  expectNoDamage();
  setGracefulLastShutdown(db, false);
  logCounts('before');
  cleanUpInvalidConversationIds();
  cleanUpOldOpengroupsOnStart();
  cleanUpUnusedNodeForKeyEntriesOnStart();
  cleanUpUnreadExpiredDaRMessages();
  removeDamagedFiles(filePath, readLastNetworkTime() - DAMAGED_KEPT_MS);
  printDbStats();
  logCounts('after');
  void continueErasing();
}

function logCounts(when: 'before' | 'after'): void {
  log.info(`total message count ${when} cleaning: ${getMessageCount()}`);
  log.info(`total conversation count ${when} cleaning: ${getConversationCount()}`);
}
