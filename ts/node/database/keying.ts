import type { Database } from 'better-sqlite3';
import { HEX_KEY } from './database_utility';

/** Gives the handle its key; whether it fits shows at the first read. */
export function keyDatabase(db: Database, key: string): void {
  // without the encrypting engine the key would be ignored and everything written in the clear
  if (!db.pragma('cipher_version', { simple: true })) {
    throw new Error('The database engine cannot encrypt. Build its binding again.');
  }
  db.pragma('cipher_log_level = NONE');
  db.pragma(`key = ${toKeyValue(key)}`);
}

/**
 * Encrypts the whole file with a new key. Takes the write lock first. Without it, on a busy file the engine
 * reports success, and the next write makes the file unreadable with either key.
 */
export function rekeyDatabase(db: Database, key: string): void {
  db.transaction(() => db.pragma(`rekey = ${toKeyValue(key)}`)).immediate();
}

/** Digits alone are raw key bytes; any other text is a pass phrase that the engine derives them from. */
function toKeyValue(key: string): string {
  return HEX_KEY.test(key) ? `'${key.replaceAll("'", "''")}'` : `"x'${key}'"`;
}
