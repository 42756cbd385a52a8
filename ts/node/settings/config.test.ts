/*
 * Checks how the run profile names the data folder, how configuration layers merge and how the
 * JSON store handles failures. The tests of files work in a temporary folder, which is made anew
 * before each test and deleted after it.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { readConfig } from './config';
import { createJsonStore } from './json_store';
import { decideRunProfile } from './run_profile';
import { nameUserDataFolder } from './user_data_path';

let folder: string;
const write = (name: string, content: unknown) =>
  writeFileSync(path.join(folder, name), JSON.stringify(content));

beforeEach(() => {
  folder = mkdtempSync(path.join(tmpdir(), 'zelto-config-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

// In the last row the application is installed, so "development" and "1" are overwritten by
// "production" and an empty instance, which gives the name without a suffix.
test.each([
  [{}, false, 'ZeltoApp-development'],
  [{ NODE_APP_INSTANCE: '1' }, false, 'ZeltoApp-development-1'],
  [{ NODE_ENV: 'production', NODE_APP_INSTANCE: 'devprod' }, false, 'ZeltoApp-production-devprod'],
  [{ NODE_ENV: 'development', NODE_APP_INSTANCE: '1' }, true, 'ZeltoApp'],
])('with %o, installed: %s, uses the data folder %s', (env, isInstalled, name) => {
  expect(nameUserDataFolder(decideRunProfile(env, isInstalled))).toBe(name);
});

test('values in later configuration files replace those in earlier ones', () => {
  write('default.json', { commitHash: '', deployment: { DONATE_URL: 'a', SUPPORT_URL: 'b' } });
  write('production.json', { deployment: { SUPPORT_URL: 'c' } });
  write('local-production.json', { commitHash: 'abc' });
  const config = readConfig(folder, { environment: 'production', instance: '' }, true);
  expect(config.get('commitHash')).toBe('abc');
  expect(config.get('deployment')).toEqual({ DONATE_URL: 'a', SUPPORT_URL: 'c' });
  // Strict reading needs only the environment's own file: above, a missing `local-production.json`
  // would have counted as empty.
  expect(() => readConfig(folder, { environment: 'beta', instance: '' }, true)).toThrow(
    'beta.json',
  );
});

test('keeps the old settings if writing the file fails', () => {
  const file = path.join(folder, 'config.json');
  const open = (allowMalformedOnStartup = false) =>
    createJsonStore<{ a: unknown; b: unknown }>('user', file, { allowMalformedOnStartup });
  // Valid JSON but falsy, so the store starts with no values.
  writeFileSync(file, 'null');
  open().update({ a: 1, b: 2 });
  // `JSON.stringify` throws on a BigInt, before the file is touched.
  expect(() => open().set('a', 1n)).toThrow();
  // Each `open()` reads the disk again. An undefined value is left out of the JSON, so this
  // removes `b`.
  open().set('b', undefined);
  expect(readFileSync(file, 'utf8')).toBe('{\n  "a": 1\n}');
  expect(readdirSync(folder)).toEqual(['config.json']);

  // The pattern covers the whole message, which proves that the file's text is not quoted.
  writeFileSync(file, '{"key": "a secret"');
  expect(() => open()).toThrow(/^The file ".*" is not valid JSON$/);
  expect(open(true).get('a')).toBeUndefined();
});
