import {
  closeSync,
  copyFileSync,
  fsyncSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { dirname } from 'node:path';
import { log } from '../../util/logger';

export interface JsonStore<Values extends object> {
  get<Key extends keyof Values>(key: Key): Values[Key] | undefined;
  set<Key extends keyof Values>(key: Key, value: Values[Key] | undefined): void;
  /** Writes several values at once: all of them or none. */
  update(changes: Partial<Values>): void;
  /** Deletes the file and the cached values. Ignores a missing file. */
  remove(): void;
}

interface StoreOptions<Values> {
  allowMalformedOnStartup: boolean;
  /** Recovers values from the text of a file that is not valid JSON. A copy of the file is kept. */
  salvage?: (text: string) => Partial<Values>;
}

/** Stores values in a small JSON file, which is read once and cached. */
export function createJsonStore<Values extends object>(
  name: string,
  path: string,
  options: StoreOptions<Values>,
): JsonStore<Values> {
  let values = readValues<Values>(name, path, options);
  const update = (changes: Partial<Values>) => {
    const changed = { ...values, ...changes };
    log.info(`config/set: Saving ${name} config to disk`);
    replaceFile(path, JSON.stringify(changed, null, 2));
    log.info(`config/set: Saved ${name} config to disk`);
    values = changed;
  };
  return {
    get: key => values[key],
    set: (key, value) => update({ [key]: value } as Partial<Values>),
    update,
    remove() {
      log.info(`config/remove: Deleting ${name} config from disk`);
      rmSync(path, { force: true });
      values = {};
    },
  };
}

function readValues<Values extends object>(
  name: string,
  path: string,
  { allowMalformedOnStartup, salvage }: StoreOptions<Values>,
): Partial<Values> {
  try {
    const values = parse(path, readFileSync(path, 'utf8'), salvage);
    log.info(`config/get: Successfully read ${name} config file`);
    if (values) return values as Partial<Values>;
    log.info(`config/get: ${name} config value was falsy, cache is now empty object`);
  } catch (error) {
    const isMissing = (error as NodeJS.ErrnoException).code === 'ENOENT';
    if (!isMissing && !allowMalformedOnStartup) throw error;
    log.info(`config/get: Did not find ${name} config file, cache is now empty object`);
  }
  return {};
}

/**
 * Parses the file. Throws its own error, because that of `JSON.parse` quotes the text, which may contain a
 * key.
 */
function parse(path: string, text: string, salvage?: (text: string) => unknown): unknown {
  try {
    return JSON.parse(text);
  } catch {
    const message = `The file "${path}" is not valid JSON`;
    if (!salvage) throw new Error(message);
    log.error(message);
    copyFileSync(path, `${path}.damaged`);
    return salvage(text);
  }
}

/**
 * Replaces the file atomically, so that the disk always has a complete version. The file may contain the only
 * copy of the database's key.
 */
function replaceFile(path: string, content: string): void {
  const temporary = `${path}.new`;
  rmSync(temporary, { force: true });
  writeFileSync(temporary, content, { mode: 0o600, flush: true });
  renameSync(temporary, path);
  syncFolder(dirname(path));
}

/**
 * Makes sure that a file renamed in this folder keeps its new name after a power failure. Not possible on
 * Windows.
 */
function syncFolder(folder: string): void {
  if (process.platform === 'win32') return;
  const handle = openSync(folder, 'r');
  try {
    fsyncSync(handle);
  } finally {
    closeSync(handle);
  }
}
