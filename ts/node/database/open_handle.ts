/** The open database with what it was opened with, so that another handle can take its place. */
import type { Database } from 'better-sqlite3';
import { DBVacuumManager, type WindowFocus } from './db_vacuum_manager';
import { closeDbInstance, initDbInstanceWith, releaseDbInstance } from './sql_instance';

export interface HandleOptions {
  /** the stored random key, or the password as typed */
  key: string;
  windows?: WindowFocus;
  /** tells the user that the database was damaged, and how many messages were saved */
  showRescue?: (savedMessages: number) => void;
}

let options: HandleOptions | null = null;
let vacuumManager: DBVacuumManager | null = null;

/** Null while the database is closed. */
export function getHandleOptions(): HandleOptions | null {
  return options;
}

export function publishHandle(db: Database, newOptions: HandleOptions): void {
  initDbInstanceWith(db);
  options = newOptions;
  vacuumManager = new DBVacuumManager(db, newOptions.windows);
}

/** For another one to take its place. Nothing more is written through this one, which may be broken. */
export function closeHandle(): void {
  stopVacuumManager();
  releaseDbInstance()?.close();
}

export function closeForGood(): void {
  options = null;
  stopVacuumManager();
  closeDbInstance();
}

/** For what may already be gone, where the next step has to run all the same. */
export function ignoreFailure(run: () => void): void {
  try {
    run();
  } catch {}
}

function stopVacuumManager(): void {
  ignoreFailure(() => vacuumManager?.cleanup());
  vacuumManager = null;
}
