import path from 'node:path';
import { prepareForLostKey } from '../database/database_key';
import { createDatabaseLock, type LockParts } from '../database/database_lock';
import * as database from '../database/lifecycle';
import { createJsonStore } from '../settings/json_store';
import { salvageKey, type UserConfigValues } from '../settings/stores';

/** The functions that write to the settings file or the database while the password is changed. */
const WRITES = ['set', 'update', 'setSQLPassword', 'savePasswordHash'];

export function openLock(configDir: string, watch = <Part>(part: Part) => part) {
  const config = createJsonStore<UserConfigValues>('user', path.join(configDir, 'config.json'), {
    allowMalformedOnStartup: false,
    salvage: salvageKey,
  });
  prepareForLostKey(configDir, config);
  const open: LockParts['open'] = (key, passwordAttempt) =>
    database.initializeSql({ configDir, key, passwordAttempt });
  const lock = createDatabaseLock({ config: watch(config), database: watch(database), open });
  return { config, lock };
}

/**
 * Changes the password. An empty text means no password. Calls `interrupt` before each write, with the number
 * of the write.
 */
export async function changePassword(
  configDir: string,
  oldPhrase: string,
  newPhrase: string,
  interrupt: (write: number) => void = () => {},
) {
  let writes = 0;
  const watch = <Part>(part: Part) =>
    new Proxy(part as object, {
      get(target, name) {
        const member = Reflect.get(target, name);
        if (!WRITES.includes(String(name))) return member;
        return (...args: unknown[]) => {
          interrupt(++writes);
          return member(...args);
        };
      },
    }) as Part;
  const { lock } = openLock(configDir, watch);
  if (!(await lock.openWithStoredKey())) await lock.openWithPassword(oldPhrase);
  const answer = await lock.changePassword(newPhrase || null, oldPhrase || null);
  database.close();
  return answer;
}
