import { randomBytes } from 'node:crypto';
import { log } from '../../util/logger';
import { userConfig } from '../settings/stores';

/** The stored key: it opens the database while no password is set, and again once one is removed. */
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
