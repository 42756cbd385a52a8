/** Checks the database for damage after it was not closed properly. */
import type { Database } from 'better-sqlite3';
import { isDebugMode } from '../../util/env_vars';
import { log } from '../../util/logger';
import { createOrUpdateItem, getItemById } from './calls/items';
import { DamagedDatabaseError } from './failures';
import { getSQLCipherIntegrityCheck } from './migrations/pellam_migrations';

const GRACEFUL_SHUTDOWN_ITEM = 'lastShutdownWasGraceful';

export function assertIntegrity(db: Database): void {
  const cipherProblems = getSQLCipherIntegrityCheck(db);
  if (cipherProblems) {
    log.error('Database cipher integrity check failed:', cipherProblems);
    throw new DamagedDatabaseError(`Cipher integrity check failed: ${cipherProblems}`);
  }
  const problem = getSQLIntegrityCheck(db);
  if (problem) {
    log.error('Database integrity check failed:', problem);
    throw new DamagedDatabaseError(`Integrity check failed: ${problem}`);
  }
}

export function setGracefulLastShutdown(db: Database, value: boolean): void {
  if (isDebugMode()) log.info(`setGracefulLastShutdown with ${value}`);
  createOrUpdateItem({ id: GRACEFUL_SHUTDOWN_ITEM, value }, db);
}

/**
 * Returns the first problem in the database. Runs only if it was not closed properly, because it reads the
 * whole file.
 */
function getSQLIntegrityCheck(db: Database): string | undefined {
  if (wasLastShutdownGraceful(db)) {
    log.info('last shutdown was graceful, not running quick_check');
    return undefined;
  }
  log.info('last shutdown was not graceful, running quick_check...');
  const start = performance.now();
  // Stop at the first problem, since the engine would report one for each page.
  const result = db.pragma('quick_check(1)', { simple: true }) as string;
  log.info(`quick_check done in ${Math.round(performance.now() - start)}ms`);
  return result === 'ok' ? undefined : result;
}

function wasLastShutdownGraceful(db: Database): boolean {
  const value = getItemById(GRACEFUL_SHUTDOWN_ITEM, db)?.value;
  if (isDebugMode()) log.info(`lastShutdownWasGraceful: ${value}`);
  return value === true;
}
