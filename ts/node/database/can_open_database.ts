import Database, { SqliteError } from 'better-sqlite3';
import { getDatabaseFilePath } from './database_files';
import { keyDatabase } from './keying';

/** Returns true if the key opens the database file. Uses a separate connection. */
export function canOpenDatabase(key: string): boolean {
  const db = new Database(getDatabaseFilePath(), { readonly: true, fileMustExist: true });
  try {
    keyDatabase(db, key);
    db.prepare('SELECT count(*) FROM sqlite_master').get();
    return true;
  } catch (error) {
    if (error instanceof SqliteError && error.code === 'SQLITE_NOTADB') return false;
    throw error;
  } finally {
    db.close();
  }
}
