/** Holds the open database of the main process. */
import type { Database } from 'better-sqlite3';
import { log } from '../../util/logger';

let globalInstance: Database | null = null;

export function assertGlobalInstance(): Database {
  if (!globalInstance) throw new Error('globalInstance is not initialized.');
  return globalInstance;
}

export function isInstanceInitialized(): boolean {
  return globalInstance !== null;
}

/** Returns the open database. Migrations run before it is set, so they pass their own as `instance`. */
export function assertGlobalInstanceOrInstance(instance?: Database | null): Database {
  const database = globalInstance ?? instance;
  if (!database) throw new Error('neither globalInstance nor initialized is initialized.');
  return database;
}

export function initDbInstanceWith(instance: Database): void {
  if (globalInstance) throw new Error('already init');
  globalInstance = instance;
}

/** Returns the open database and forgets it without closing it, so that another one can be set. */
export function releaseDbInstance(): Database | null {
  const instance = globalInstance;
  globalInstance = null;
  return instance;
}

export function closeDbInstance(): void {
  const instance = releaseDbInstance();
  if (!instance) return;
  try {
    instance.pragma('optimize');
  } catch (error) {
    log.warn('the database closes without being optimized:', (error as Error).message);
  }
  instance.close();
}
