/**
 * Creates, finds and deletes the files of the database. Their path is set when the database is first opened.
 */
import {
  existsSync,
  linkSync,
  mkdirSync,
  readdirSync,
  renameSync,
  rmSync,
  statSync,
} from 'node:fs';
import path from 'node:path';
import { log } from '../../util/logger';
import { getFileCreationTimestampMs } from '../fs_utility';

const WAL_SUFFIX = '-wal';
const DAMAGED_SUFFIX = '-damaged-';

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

/**
 * Returns false if the file is missing or empty. An empty file contains no database, but the engine would
 * create one in it.
 */
export function hasDatabaseContent(filePath: string): boolean {
  return existsSync(filePath) && statSync(filePath).size > 0;
}

/** Deletes the database with its journals and with unfinished and damaged copies. */
export function removeDatabaseFiles(filePath: string): void {
  for (const name of listFiles(filePath)) rmSync(name, { force: true });
}

/** Creates a database file under a temporary name and renames it when it is complete. */
export function makeDatabaseFile(filePath: string, make: (unfinishedPath: string) => void): void {
  const unfinishedPath = `${filePath}-new`;
  removeDatabaseFiles(unfinishedPath);
  try {
    make(unfinishedPath);
    renameSync(unfinishedPath, filePath);
  } finally {
    removeDatabaseFiles(unfinishedPath);
  }
}

/** Keeps a copy of a damaged file under another name. Uses a hard link, which needs no space. */
export function keepDamagedFile(filePath: string): void {
  const keptPath = `${filePath}${DAMAGED_SUFFIX}${Date.now()}`;
  linkSync(filePath, keptPath);
  // Move the write-ahead log as well. Otherwise the engine would apply its changes to the next database file.
  if (existsSync(filePath + WAL_SUFFIX)) renameSync(filePath + WAL_SUFFIX, keptPath + WAL_SUFFIX);
}

export function removeDamagedFiles(filePath: string, madeBefore = Number.POSITIVE_INFINITY): void {
  for (const name of listFiles(filePath + DAMAGED_SUFFIX)) {
    if (statSync(name).ctimeMs <= madeBefore) rmSync(name, { force: true });
  }
}

/** Returns when the database was created, or null if the file system does not store that. */
export function getDBCreationTimestampMs(): number | null {
  if (!databaseFilePath) return null;
  const fixed = process.env.DB_CREATION_TIMESTAMP_MS;
  return fixed ? Number.parseInt(fixed, 10) : getFileCreationTimestampMs(databaseFilePath);
}

function listFiles(beginning: string): string[] {
  const folder = path.dirname(beginning);
  if (!existsSync(folder)) return [];
  const names = readdirSync(folder).filter(name => name.startsWith(path.basename(beginning)));
  return names.sort().map(name => path.join(folder, name));
}
