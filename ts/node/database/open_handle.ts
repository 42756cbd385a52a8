/** The open database and its options, so that it can be reopened. */
import type { Database } from 'better-sqlite3';
import { DBVacuumManager, type WindowFocus } from './db_vacuum_manager';
import { closeDbInstance, initDbInstanceWith, releaseDbInstance } from './sql_instance';

export interface HandleOptions {
  /** The stored random key, or the password as typed. */
  key: string;
  windows?: WindowFocus;
  /** Tells the user that the database was damaged, and how many messages were rescued. */
  showRescue?: (savedMessages: number) => void;
}

let options: HandleOptions | null = null;
let vacuumManager: DBVacuumManager | null = null;

/** Returns null while the database is closed. */
export function getHandleOptions(): HandleOptions | null {
  return options;
}

export function publishHandle(db: Database, newOptions: HandleOptions): void {
  initDbInstanceWith(db);
  options = newOptions;
  vacuumManager = new DBVacuumManager(db, newOptions.windows);
}

/** Closes the handle before reopening the database. Writes nothing, since the handle may be broken. */
export function closeHandle(): void {
  stopVacuumManager();
  releaseDbInstance()?.close();
}

export function closeForGood(): void {
  options = null;
  stopVacuumManager();
  closeDbInstance();
}

/** Runs a clean-up step and ignores errors, for example if the database is already closed. */
export function ignoreFailure(run: () => void): void {
  try {
    run();
  } catch {}
}

function stopVacuumManager(): void {
  ignoreFailure(() => vacuumManager?.cleanup());
  vacuumManager = null;
}
