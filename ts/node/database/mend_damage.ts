/** Repairs the open database if a part of its file is damaged. */
import { log } from '../../util/logger';
import { getDatabaseFilePath } from './database_files';
import { isDamage } from './failures';
import { openAndMigrateDatabase } from './migrations/pellam_migrations';
import { closeHandle, getHandleOptions, publishHandle } from './open_handle';
import { rescueDatabase } from './rescue/rescue_database';
import { isInstanceInitialized } from './sql_instance';

/** True if damage was found but not repaired. */
let isDamaged = false;
/** False after a repair: if the disk is broken, more repairs would only create more copies of the file. */
let mayRescue = true;

export function expectNoDamage(): void {
  isDamaged = false;
  mayRescue = true;
}

/** Returns true if there is unrepaired damage, so that the next start checks the database. */
export function isKnownToBeDamaged(): boolean {
  return isDamaged;
}

/**
 * Runs a database operation. If it reports damage, opens the database again and retries, since the engine
 * refuses all requests after one damaged page. If that fails too, saves everything readable into a new file.
 */
export async function runWithRepair<Result>(run: () => Result | Promise<Result>): Promise<Result> {
  try {
    return await run();
  } catch (error) {
    if (!needsRepair(error)) throw error;
    log.error('the database may be damaged:', (error as Error).message);
    isDamaged = true;
    renewHandle();
  }
  try {
    return await run();
  } catch (error) {
    if (!needsRepair(error) || !tryToRescue()) throw error;
  }
  return run();
}

function needsRepair(error: unknown): boolean {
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
