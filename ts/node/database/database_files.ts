/** Where the database lies. Known from the first opening on, also while it is closed. */
import { existsSync, mkdirSync, rmSync, statSync } from 'node:fs';
import path from 'node:path';
import { log } from '../../util/logger';
import { getFileCreationTimestampMs } from '../fs_utility';

let databaseFilePath: string | undefined;

export function setDatabasePaths(configDir: string): string {
  const folder = path.join(configDir, 'sql');
  mkdirSync(folder, { recursive: true });
  log.info('Made sure db folder exists at:', folder);
  databaseFilePath = path.join(folder, 'db.sqlite');
  return databaseFilePath;
}

export function getDatabaseFilePath(): string | undefined {
  return databaseFilePath;
}

/** The engine would take an empty file for a new database. */
export function hasDatabaseContent(filePath: string): boolean {
  return existsSync(filePath) && statSync(filePath).size > 0;
}

export function removeDatabaseFiles(filePath: string): void {
  // the first one alone makes the others worthless, and the last is left by an interrupted upgrade
  for (const suffix of ['', '-wal', '-shm', '-migrated']) {
    rmSync(filePath + suffix, { force: true });
  }
}

/** When the user began with this database; null when the file system doesn't tell. */
export function getDBCreationTimestampMs(): number | null {
  if (!databaseFilePath) return null;
  const fixed = process.env.DB_CREATION_TIMESTAMP_MS;
  return fixed ? Number.parseInt(fixed, 10) : getFileCreationTimestampMs(databaseFilePath);
}
