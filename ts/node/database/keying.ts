import type { Database } from 'better-sqlite3';
import { NON_HEX } from './database_utility';

/** Sets the key of a connection. A wrong key only causes an error at the first read. */
export function keyDatabase(db: Database, key: string): void {
  // An engine without encryption would ignore the key and write everything unencrypted.
  if (!db.pragma('cipher_version', { simple: true })) {
    throw new Error('The database engine cannot encrypt. Build its binding again.');
  }
  db.pragma('cipher_log_level = NONE');
  db.pragma(`key = ${toKeyValue(key)}`);
}

/**
 * Encrypts the whole file with a new key. This needs the write lock. If another connection were writing, the
 * engine would still report success, but the next write would make the file unreadable.
 */
export function rekeyDatabase(db: Database, key: string): void {
  db.transaction(() => db.pragma(`rekey = ${toKeyValue(key)}`)).immediate();
}

/**
 * Converts a key to SQL. 64 hexadecimal digits are the key itself. From all other texts the engine derives a
 * key.
 */
function toKeyValue(key: string): string {
  return NON_HEX.test(key) ? `'${key.replaceAll("'", "''")}'` : `"x'${key}'"`;
}
