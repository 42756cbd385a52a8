/*
 * Interrupts password changes at chosen points, or damages `config.json`, and checks that the next
 * start still opens the database with the expected password. Each test gets its own copy of a
 * template database in a temporary folder. The callback given to `changePassword` receives the
 * number of the coming write, so a test can copy the folder or throw there. `expectToOpen` then
 * plays the next start and checks that the settings were corrected.
 */
import { once } from 'node:events';
import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { changePassword, openLock } from '../testing/password_change';
import { runChild } from '../testing/run_child';
import { copyTemplateTo, TEST_KEY } from '../testing/template_database';
import { sqlNode } from './sql';

// Deriving a key from a password is slow on purpose, so these tests take long on a busy computer.
vi.setConfig({ testTimeout: 120_000 });

const CHILD = new URL('../testing/password_child.ts', import.meta.url);

let folder: string;
let configDir: string;

beforeEach(async () => {
  folder = mkdtempSync(path.join(tmpdir(), 'zelto-lock-'));
  configDir = path.join(folder, 'data');
  await copyTemplateTo(configDir);
  // This key fits the copied database. Without it, `getDefaultSQLKey` would create a random one
  // that opens nothing.
  writeFileSync(path.join(configDir, 'config.json'), JSON.stringify({ key: TEST_KEY }));
});
afterEach(() => {
  sqlNode.close();
  rmSync(folder, { recursive: true });
});

/**
 * Expects that the application can open the database with this password. An empty one means that no password
 * is set.
 */
async function expectToOpen(from: string, phrase: string): Promise<void> {
  const { config, lock } = openLock(from);
  // After an interrupted change the stored key is tried even if `dbHasPassword` is set, so the
  // result must depend on the real encryption.
  expect(await lock.openWithStoredKey()).toBe(phrase === '');
  if (phrase) expect(await lock.openWithPassword(phrase)).toBeNull();
  expect(config.get('isPasswordChanging')).toBeUndefined();
  expect(config.get('dbHasPassword') ?? false).toBe(phrase !== '');
  expect(await lock.checkPassword(phrase)).toBeNull();
  sqlNode.close();
}

test.each([
  ['set', '', 'new phrase'],
  ['changed', 'old phrase', 'new phrase'],
  ['removed', 'old phrase', ''],
])('after a crash while the password is %s, the old or new one works', async (_, before, after) => {
  if (before) await changePassword(configDir, '', before);
  const nameImage = (write: number) => path.join(folder, `before-write-${write}`);
  const answer = await changePassword(configDir, before, after, write =>
    cpSync(configDir, nameImage(write), { recursive: true }),
  );
  expect(answer).toMatchObject({ error: null });
  // `replace` writes the flag, the key, the hash and finally the config. Before write 2 the old
  // key is still in use. Before writes 3 and 4 the new one is, with `isPasswordChanging` still
  // set.
  await expectToOpen(nameImage(2), before);
  await expectToOpen(nameImage(3), after);
  await expectToOpen(nameImage(4), after);
  await expectToOpen(configDir, after);
});

test('keeps the old password if the last step of changing it fails', async () => {
  await changePassword(configDir, '', 'old phrase');
  const answer = await changePassword(configDir, 'old phrase', 'new phrase', write => {
    // Only write 4 fails, after key and hash have changed, so the writes that restore the former
    // state succeed.
    if (write === 4) throw new Error('no space left');
  });
  expect(answer).toEqual({ hash: null, error: 'Failed to set password' });
  await expectToOpen(configDir, 'old phrase');
});

test.each([
  ['lost', 'my phrase', () => undefined],
  ['cut short', 'my phrase', () => '{"key": "0123'],
  ['damaged after the key', '', (text: string) => `${text.slice(0, -1)}, "autoUpdate`],
])('opens the database when config.json is %s', async (_, phrase, damage) => {
  if (phrase) await changePassword(configDir, '', phrase);
  const file = path.join(configDir, 'config.json');
  const content = damage(readFileSync(file, 'utf8'));
  rmSync(file);
  if (content) writeFileSync(file, content);
  await expectToOpen(configDir, phrase);
  // The second round starts from what the first one saved, which shows that the correction lasts.
  await expectToOpen(configDir, phrase);
});

test('accepts the new password after a crash between changing the database key and changing the password hash', async () => {
  const child = runChild(CHILD, [configDir, '', 'new phrase', '3']);
  // Unlike an exception, SIGKILL keeps the `catch` block in `replace` from running. The new key
  // remains beside the old hash until the next start.
  expect(await once(child, 'exit')).toEqual([null, 'SIGKILL']);
  await expectToOpen(configDir, 'new phrase');
});

test('lets the user try again if config.json cannot be written after an interrupted change of the password', async () => {
  await changePassword(configDir, '', 'my phrase');
  const { config } = openLock(configDir);
  // Without this flag, `openWithPassword` would return before it writes to the config, and the
  // simulated error would not occur.
  config.set('isPasswordChanging', true);
  let isDiskFull = true;
  const { lock } = openLock(configDir, part => {
    const update = () => {
      if (isDiskFull) throw new Error('no space left');
    };
    return 'update' in (part as object) ? { ...part, update } : part;
  });
  expect(await lock.openWithStoredKey()).toBe(false);
  expect(await lock.openWithPassword('my phrase')).toContain('no space left');
  isDiskFull = false;
  expect(await lock.openWithPassword('my phrase')).toBeNull();
});

test('still checks the password after all data and the hash of the password were deleted', async () => {
  await changePassword(configDir, '', 'my phrase');
  const { lock } = openLock(configDir);
  await lock.openWithPassword('my phrase');
  sqlNode.removeAll();
  expect(sqlNode.getPasswordHash()).not.toBeNull();
  // Now `isLocked` is true only because of `dbHasPassword`, and `isRight` has to try the password
  // on the database file itself.
  sqlNode.removePasswordHash();
  expect(await lock.checkPassword('a guess')).toBe('Incorrect password');
  expect(await lock.checkPassword('my phrase')).toBeNull();
  expect(await lock.changePassword(null, 'a guess')).toMatchObject({
    error: 'Your current password is incorrect.',
  });
  expect(await lock.changePassword(null, 'my phrase')).toMatchObject({ error: null });
});
