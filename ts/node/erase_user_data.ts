/** Deletes all data of the user in the user-data folder. */
import { rmSync } from 'node:fs';
import path from 'node:path';
import { log } from '../util/logger';
import { close, removeDB } from './database/lifecycle';
import { beginErasure, endErasure } from './erasure_mark';

/** The files and folders that are deleted in addition to the database. */
const ENTRIES = [
  'config.json',
  'config.json.damaged',
  'ephemeral.json',
  'attachments.noindex',
  'zelto-status',
  'logs',
  'crash-log.txt',
] as const;

/**
 * Deletes all files with user data, when the account is deleted or the database cannot be opened. Tries every
 * step before it throws. It is safe to call it again.
 */
export function eraseUserData(configDir: string): void {
  const failures: unknown[] = [];
  const attempt = (erase: () => void) => {
    try {
      erase();
    } catch (error) {
      failures.push(error);
    }
  };
  beginErasure(configDir);
  attempt(close);
  attempt(() => removeDB(configDir));
  for (const entry of ENTRIES) {
    attempt(() => rmSync(path.join(configDir, entry), { recursive: true, force: true }));
  }
  if (failures.length > 0) {
    log.error('not all user data could be erased', failures.map(String));
    throw new AggregateError(failures, `Not all data could be erased: ${failures.join(', ')}`);
  }
  endErasure(configDir);
}
