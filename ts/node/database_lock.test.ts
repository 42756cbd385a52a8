/*
 * Runs password changes against a copy of the template database and checks which phrase opens it
 * afterwards. The helper takes an optional hook that gets the number of each write before it
 * happens, and the tests use it to copy the folder or to throw. The result is judged by `start`,
 * which opens a folder with a fresh lock, as after a restart. The tests share one `sqlNode`, so it
 * must be closed before another folder is opened or the folder is deleted.
 */
import { once } from 'node:events';
import { cpSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { sqlNode } from './sql';
import { changePassword, openLock } from './testing/password_change';
import { runChild } from './testing/run_child';
import { copyTemplateTo, TEST_KEY } from './testing/template_database';

const CHILD = new URL('testing/password_child.ts', import.meta.url);

let folder: string;
let configDir: string;

beforeEach(async () => {
  folder = mkdtempSync(path.join(tmpdir(), 'zelto-lock-'));
  configDir = path.join(folder, 'data');
  await copyTemplateTo(configDir);
  writeFileSync(path.join(configDir, 'config.json'), JSON.stringify({ key: TEST_KEY }));
});
afterEach(() => {
  sqlNode.close();
  rmSync(folder, { recursive: true });
});

/** As the application starts. Gives the phrase that opened the database; none for the stored key. */
async function start(from: string, phrases: string[]): Promise<string> {
  const { config, lock } = openLock(from);
  let opener = '';
  if (!(await lock.openWithStoredKey())) {
    // The result null means that the phrase fits. If none fits, `opener` keeps the last phrase and
    // the check of it below fails the test.
    for (opener of phrases) if ((await lock.openWithPassword(opener)) === null) break;
  }
  expect(config.get('isPasswordChanging')).toBeUndefined();
  expect(config.get('dbHasPassword') ?? false).toBe(opener !== '');
  expect(await lock.checkPassword(opener)).toBeNull();
  // Without a password there is nothing to compare with, so even a guess is accepted.
  expect(await lock.checkPassword('a guess')).toBe(opener ? 'Incorrect password' : null);
  sqlNode.close();
  return opener;
}

test.each([
  ['set', '', 'new phrase'],
  ['changed', 'old phrase', 'new phrase'],
  ['removed', 'old phrase', ''],
])('a crash while the password is %s leaves the old or the new one', async (_, before, after) => {
  // An empty string stands for no password. That state opens with the stored key, so it is not
  // tried as a phrase.
  const phrases = [before, after].filter(Boolean);
  if (before) await changePassword(configDir, '', before);
  // what a crash would leave on the disk
  const leaveBehind = (write: number) =>
    cpSync(configDir, path.join(folder, `before-write-${write}`), { recursive: true });
  expect(await changePassword(configDir, before, after, leaveBehind)).toMatchObject({
    error: null,
  });
  const openers: string[] = [];
  for (const write of [1, 2, 3, 4]) {
    openers.push(await start(path.join(folder, `before-write-${write}`), phrases));
  }
  // The second write is the turning point: copies made before writes 1 and 2 open the old way,
  // those before 3 and 4 the new way. For 'removed' that gives 'old phrase' twice, then '' twice.
  expect(openers).toEqual([before, before, after, after]);
  expect(await start(configDir, phrases)).toBe(after);
});

test('when a step fails, the old password stays', async () => {
  await changePassword(configDir, '', 'old phrase');
  // By write 3 the new password would already open the database, so a failure from there on has to
  // bring the old one back.
  for (const failingWrite of [3, 4]) {
    const answer = await changePassword(configDir, 'old phrase', 'new phrase', write => {
      if (write === failingWrite) throw new Error('no space left');
    });
    expect(answer).toEqual({ hash: null, error: 'Failed to set password' });
  }
  // The new phrase is tried first, so getting the old one also proves that the new one is refused.
  expect(await start(configDir, ['new phrase', 'old phrase'])).toBe('old phrase');
});

test('a process killed between new key and new hash leaves the new password', async () => {
  const child = runChild(CHILD, [configDir, '', 'new phrase', '3']);
  // The exit code is null because a signal ended the process, so no cleanup code could run in it.
  expect(await once(child, 'exit')).toEqual([null, 'SIGKILL']);
  expect(await start(configDir, ['new phrase'])).toBe('new phrase');
});

test('the password still guards the database when its hash is gone', async () => {
  await changePassword(configDir, '', 'my phrase');
  const { lock } = openLock(configDir);
  await lock.openWithPassword('my phrase');
  // Empties the open database, including the password's hash, so the checks below cannot rely on
  // it.
  sqlNode.removeAll();
  expect(await lock.checkPassword('a guess')).toBe('Incorrect password');
  expect(await lock.checkPassword('my phrase')).toBeNull();
  expect(await lock.changePassword(null, 'a guess')).toMatchObject({
    error: 'Your current password is incorrect.',
  });
  expect(await lock.changePassword(null, 'my phrase')).toMatchObject({ error: null });
});
