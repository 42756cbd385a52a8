/** Classifies database errors for the repair and for messages to the user. */
import { SqliteError } from 'better-sqlite3';
import type { SimpleToken } from '../../localization/tokens';

/** A failure that the user can fix. The message says how. */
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

/** The key is not the database's: the one failure that means "wrong password". */
export class WrongDatabaseKeyError extends DatabaseFailure {
  override name = 'WrongDatabaseKeyError';

  constructor() {
    super('db is not set', 'databaseErrorKey');
  }
}

/** A check found damage that no statement has met yet. */
export class DamagedDatabaseError extends Error {
  override name = 'DamagedDatabaseError';
}

const DISK_FULL = /^(SQLITE_FULL|SQLITE_IOERR_SHMSIZE|ENOSPC|EDQUOT)$/;

/** Also true for an error that a full disk has caused. */
export function isDiskFull(error: unknown): boolean {
  if (!(error instanceof Error)) return false;
  return DISK_FULL.test(String((error as NodeJS.ErrnoException).code)) || isDiskFull(error.cause);
}

/** After a damaged page the engine calls everything else a lack of memory. */
const DAMAGE = /^SQLITE_(CORRUPT|NOTADB|NOMEM|IOERR_(READ|SHORT_READ|CORRUPTFS)$)/;
/** The engine's text for some damaged pages. Wrong SQL statements have a more specific text. */
const UNEXPLAINED = 'SQL logic error';

export function isDamage(error: unknown): boolean {
  if (error instanceof DamagedDatabaseError) return true;
  return error instanceof SqliteError && (DAMAGE.test(error.code) || error.message === UNEXPLAINED);
}
