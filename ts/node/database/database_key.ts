import { randomBytes } from 'node:crypto';
import { log } from '../../util/logger';
import { userConfig } from '../settings/stores';
import { hasDatabaseContent, setDatabasePaths } from './database_files';

/**
 * Returns the stored key, which opens the database while no password is set. Creates it at the first start.
 */
export function getDefaultSQLKey(
  store: Pick<typeof userConfig, 'get' | 'set'> = userConfig,
): string {
  const stored = store.get('key');
  if (stored) return stored;
  log.info('key/initialize: Generating new encryption key, since we did not find it on disk');
  const key = randomBytes(32).toString('hex');
  store.set('key', key);
  return key;
}

/**
 * Makes the application ask for the user's password if the database exists, but `config.json` with its key
 * was lost. The password may still open the database. Call this before opening it.
 */
export function prepareForLostKey(
  configDir: string,
  store: Pick<typeof userConfig, 'get' | 'set'> = userConfig,
): void {
  if (store.get('key') || !hasDatabaseContent(setDatabasePaths(configDir))) return;
  log.warn('key/initialize: There is a database, but its key is not stored');
  store.set('isPasswordChanging', true);
  store.set('isKeyLost', true);
}
