/** Keeps the open database usable when a part of its file turns out to be damaged. */
import { log } from '../../util/logger';
import { getDatabaseFilePath } from './database_files';
import { isDamage } from './failures';
import { openAndMigrateDatabase } from './migrations/pellam_migrations';
import { closeHandle, getHandleOptions, publishHandle } from './open_handle';
import { rescueDatabase } from './rescue/rescue_database';
import { isInstanceInitialized } from './sql_instance';

/** Seen, but not repaired. */
let isDamaged = false;
/** A disk that goes on failing would make one copy after the other. */
let mayRescue = true;

export function expectNoDamage(): void {
  isDamaged = false;
  mayRescue = true;
}

/** Then the next opening has to look for the damage. */
export function isKnownToBeDamaged(): boolean {
  return isDamaged;
}

/**
 * Tries an operation again that met damage. After one damaged page the engine refuses everything, be it
 * ever so sound, so first a new handle comes. When the operation needs just the damaged part, whatever
 * can be read is saved into a new file.
 */
export async function runMending<Result>(run: () => Result | Promise<Result>): Promise<Result> {
  try {
    return await run();
  } catch (error) {
    if (!needsMending(error)) throw error;
    log.error('the database may be damaged:', (error as Error).message);
    isDamaged = true;
    renewHandle();
  }
  try {
    return await run();
  } catch (error) {
    if (!needsMending(error) || !tryToRescue()) throw error;
  }
  return run();
}

function needsMending(error: unknown): boolean {
  const isHandleLost = getHandleOptions() !== null && !isInstanceInitialized();
  return isHandleLost || isDamage(error);
}

function renewHandle(): void {
  const options = getHandleOptions();
  const filePath = getDatabaseFilePath();
  if (!options || !filePath) return;
  closeHandle();
  const db = openAndMigrateDatabase(filePath, options.key);
  if (db) publishHandle(db, options);
}

function tryToRescue(): boolean {
  const options = getHandleOptions();
  const filePath = getDatabaseFilePath();
  if (!options || !filePath || !mayRescue) return false;
  mayRescue = false;
  closeHandle();
  try {
    const savedMessages = rescueDatabase(filePath, options.key);
    isDamaged = false;
    options.showRescue?.(savedMessages);
    return true;
  } catch (error) {
    log.error('the damaged database could not be repaired:', (error as Error).message);
    return false;
  } finally {
    renewHandle();
  }
}
