/** Holds the one open database handle of the main process. */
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

/** For operations that migration steps also call, with the handle that isn't published yet. */
export function assertGlobalInstanceOrInstance(instance?: Database | null): Database {
  const database = globalInstance ?? instance;
  if (!database) throw new Error('neither globalInstance nor initialized is initialized.');
  return database;
}

export function initDbInstanceWith(instance: Database): void {
  if (globalInstance) throw new Error('already init');
  globalInstance = instance;
}

/** Takes the handle back, so that the next opening can publish its own, and leaves it open. */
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
