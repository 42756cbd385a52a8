/**
 * Sets, changes and removes the application password, which encrypts the database.
 *
 * Three things have to match: the encryption, the hash of the password in the database, and the flag in
 * `config.json` that makes the next start ask for the password. While they may differ, `isPasswordChanging`
 * is set. If it is still set at the next start, the application tries the stored key, then asks for the
 * password, and corrects the rest.
 */
import Database, { SqliteError } from 'better-sqlite3';
import { tr } from '../../localization/locale_tools';
import type { PasswordAnswer } from '../../shared/contract';
import { Errors } from '../../util/describe_error';
import { log } from '../../util/logger';
import { generateHash, matchesHash } from '../../util/password_hash';
import type { JsonStore } from '../settings/json_store';
import type { UserConfigValues } from '../settings/stores';
import { describeFailedLogin } from '../startup_failure';
import { getDatabaseFilePath } from './database_files';
import { getDefaultSQLKey } from './database_key';
import { WrongDatabaseKeyError } from './failures';
import { keyDatabase } from './keying';
import type * as lifecycle from './lifecycle';

export interface LockParts {
  config: JsonStore<UserConfigValues>;
  database: Pick<
    typeof lifecycle,
    'getPasswordHash' | 'setSQLPassword' | 'savePasswordHash' | 'close'
  >;
  open(key: string, isPasswordAttempt: boolean): Promise<unknown>;
}

/** The values that change together with the password. */
interface LockState {
  key: string;
  hash: string | null;
  dbHasPassword: boolean;
}

export type DatabaseLock = ReturnType<typeof createDatabaseLock>;

export function createDatabaseLock({ config, database, open }: LockParts) {
  let lastChange: Promise<unknown> = Promise.resolve();

  /**
   * Opens the database with the stored key. Resolves to false if it needs a password. Rejects if opening
   * fails.
   */
  async function openWithStoredKey(): Promise<boolean> {
    const key = getDefaultSQLKey(config);
    const isUnsure = config.get('isPasswordChanging') === true;
    if (config.get('dbHasPassword') && !isUnsure) return false;
    try {
      await open(key, false);
    } catch (error) {
      if (isUnsure && error instanceof WrongDatabaseKeyError) return false;
      throw error;
    }
    if (isUnsure) finish({ hash: null, dbHasPassword: false });
    return true;
  }

  /** Opens the database with a password. Resolves to null, or to an error text for the user. */
  async function openWithPassword(phrase: string): Promise<string | null> {
    try {
      await open(phrase, true);
    } catch (error) {
      return describeFailedLogin(error);
    }
    if (!config.get('isPasswordChanging')) return null;
    const hash = await generateHash(phrase);
    try {
      finish({ hash, dbHasPassword: true });
    } catch (error) {
      // Close the database, because the next attempt opens it again.
      database.close();
      return describeFailedLogin(error);
    }
    return null;
  }

  async function change(phrase: string | null, oldPhrase: string | null): Promise<PasswordAnswer> {
    if (isLocked() && !(await isRight(oldPhrase))) {
      return { hash: null, error: tr('passwordCurrentIncorrect') };
    }
    const storedKey = getDefaultSQLKey(config);
    const dbHasPassword = config.get('dbHasPassword') === true;
    const former: LockState = {
      key: dbHasPassword && oldPhrase ? oldPhrase : storedKey,
      hash: database.getPasswordHash(),
      dbHasPassword,
    };
    const next: LockState = phrase
      ? { key: phrase, hash: await generateHash(phrase), dbHasPassword: true }
      : { key: storedKey, hash: null, dbHasPassword: false };
    replace(former, next);
    return { hash: next.hash, error: null };
  }

  /**
   * Changes the database key, the password hash and `dbHasPassword`, or none of them if a step fails.
   * Synchronous, so nothing else runs in between.
   */
  function replace(former: LockState, next: LockState): void {
    config.set('isPasswordChanging', true);
    let hasNewKey = false;
    try {
      database.setSQLPassword(next.key);
      hasNewKey = true;
      finish(next);
    } catch (error) {
      if (hasNewKey) database.setSQLPassword(former.key);
      finish(former);
      throw error;
    }
  }

  function finish({ hash, dbHasPassword }: Omit<LockState, 'key'>): void {
    database.savePasswordHash(hash);
    config.update({ dbHasPassword, isPasswordChanging: undefined, isKeyLost: undefined });
  }

  function isLocked(): boolean {
    return config.get('dbHasPassword') === true || database.getPasswordHash() !== null;
  }

  /**
   * Checks a password. If the stored hash was deleted with the account's data, tries to open the database
   * with the password instead.
   */
  async function isRight(phrase: string | null): Promise<boolean> {
    if (!phrase) return false;
    const hash = database.getPasswordHash();
    return hash ? matchesHash(phrase, hash) : canOpenDatabase(phrase);
  }

  return {
    openWithStoredKey,
    openWithPassword,

    /** Changes the password, or removes it if `phrase` is null. Waits for running changes first. */
    changePassword(phrase: string | null, oldPhrase: string | null): Promise<PasswordAnswer> {
      const answer = lastChange
        .then(() => change(phrase, oldPhrase))
        .catch(error => {
          log.error(`the password was not changed: ${Errors.toString(error)}`);
          return { hash: null, error: tr('passwordFailed') };
        });
      lastChange = answer;
      return answer;
    },

    /**
     * Checks a password. Resolves to null if it is right or none is set, otherwise to an error text for the
     * user.
     */
    async checkPassword(phrase: string): Promise<string | null> {
      const isAccepted = async () => !isLocked() || isRight(phrase);
      return (await isAccepted().catch(() => false)) ? null : tr('passwordIncorrect');
    },
  };
}

/** Returns true if the key opens the database file. Uses a separate connection. */
function canOpenDatabase(key: string): boolean {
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
