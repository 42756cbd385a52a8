/** Classifies database errors for the repair and for messages to the user. */
import { SqliteError } from 'better-sqlite3';
import type { SimpleToken } from '../../localization/tokens';

/** An error with an explanation for the user: what has happened and what to do. */
export class DatabaseFailure extends Error {
  override name = 'DatabaseFailure';

  constructor(
    message: string,
    readonly explanation: SimpleToken,
    options?: ErrorOptions,
  ) {
    super(message, options);
  }
}

/** The key does not open the database. Only this error means that the password is wrong. */
export class WrongDatabaseKeyError extends DatabaseFailure {
  override name = 'WrongDatabaseKeyError';

  constructor() {
    super('db is not set', 'databaseErrorKey');
  }
}

/** A check has found damage in the database. */
export class DamagedDatabaseError extends Error {
  override name = 'DamagedDatabaseError';
}

const DISK_FULL = /^(SQLITE_FULL|SQLITE_IOERR_SHMSIZE|ENOSPC|EDQUOT)$/;

/** Returns true if a full disk has caused the error, directly or indirectly. */
export function isDiskFull(error: unknown): boolean {
  if (!(error instanceof Error)) return false;
  return DISK_FULL.test(String((error as NodeJS.ErrnoException).code)) || isDiskFull(error.cause);
}

/**
 * Matches the error codes for damage. After the first damaged page, the engine reports NOMEM for all
 * requests.
 */
const DAMAGE = /^SQLITE_(CORRUPT|NOTADB|NOMEM|IOERR_(READ|SHORT_READ|CORRUPTFS)$)/;
/**
 * The engine's error text for some damaged parts of the file. For wrong SQL statements it returns a more specific text.
 */
const UNEXPLAINED = 'SQL logic error';

export function isDamage(error: unknown): boolean {
  if (error instanceof DamagedDatabaseError) return true;
  return error instanceof SqliteError && (DAMAGE.test(error.code) || error.message === UNEXPLAINED);
}
