/** Opens the database with the whole state of the network. Without a folder, it is in memory. */
import { mkdirSync } from 'node:fs';
import path from 'node:path';
import Database from 'better-sqlite3';

export function openState(folder?: string): Database.Database {
  if (folder) mkdirSync(folder, { recursive: true });
  const database = new Database(folder ? path.join(folder, 'state.sqlite') : ':memory:', {
    timeout: 0,
  });
  try {
    // The lock keeps a second network from using the folder. It is released even if the process is killed.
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
