/** All that the network remembers stands in one database, in memory when there is no folder. */
import { mkdirSync } from 'node:fs';
import path from 'node:path';
import Database from 'better-sqlite3';

export function openState(folder?: string): Database.Database {
  if (folder) mkdirSync(folder, { recursive: true });
  const database = new Database(folder ? path.join(folder, 'state.sqlite') : ':memory:', {
    timeout: 0,
  });
  try {
    // The lock keeps a second network off the folder, and ends with its process however that ends.
    database.pragma('locking_mode = exclusive');
    database.pragma('journal_mode = wal');
    database.pragma('synchronous = off');
    database.exec('begin exclusive; commit');
    return database;
  } catch (error) {
    database.close();
    if ((error as { code?: string }).code !== 'SQLITE_BUSY') throw error;
    throw new Error(`another network already uses ${folder}`);
  }
}
