/*
 * Tests the startup failure dialogs and the erasing of user data on a real encrypted database in a
 * temporary folder. Every test starts with a fresh folder of seven entries, so counting them
 * afterwards shows whether anything was deleted. `showWithChoices` plays the desktop: it answers
 * the dialogs from a list and returns a log of events to compare.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { SqliteError } from 'better-sqlite3';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { DamagedDatabaseError, DatabaseFailure } from './database/failures';
import { close, initializeSql } from './database/lifecycle';
import { writeVessaSchemaVersion } from './database/migrations/vorn_schema';
import { assertGlobalInstance } from './database/sql_instance';
import { eraseUserData } from './erase_user_data';
import { describeFailedLogin, showStartupFailure } from './startup_failure';
import { copyTemplateTo, TEST_KEY } from './testing/template_database';

let configDir: string;

beforeEach(async () => {
  configDir = mkdtempSync(path.join(tmpdir(), 'zelto-erase-'));
  await copyTemplateTo(configDir);
  for (const name of ['config.json', 'ephemeral.json', 'other-file']) {
    writeFileSync(path.join(configDir, name), '{}');
  }
  // Each folder contains a file, so erasing must be recursive. Three files, these three folders
  // and `sql` from the template make seven entries.
  for (const name of ['attachments.noindex/ab', 'zelto-status', 'logs']) {
    mkdirSync(path.join(configDir, name), { recursive: true });
    writeFileSync(path.join(configDir, name, 'file'), 'private');
  }
});

afterEach(() => rmSync(configDir, { recursive: true, force: true }));

/**
 * Shows the failure and presses the given button in each dialog. Returns a text for each dialog, for each
 * copied error and for the exit.
 */
async function showWithChoices(choices: number[], error: Error) {
  const events: string[] = [];
  await showStartupFailure(error, configDir, {
    showMessageBox: async ({ message, buttons }) => {
      // Missing choices count as 0, and a choice past the last button becomes the last one. With
      // only the copy button, a wanted 1 becomes min(1, 0) = 0, so the log reveals that deleting
      // was not offered.
      const choice = Math.min(choices.shift() ?? 0, buttons.length - 1);
      events.push(`${message}: ${buttons[choice]}`);
      return choice;
    },
    // The copied text is a heading, an empty line and the details. Joining the first three lines
    // puts two spaces after the colon and drops the stack trace.
    writeToClipboard: text => void events.push(text.split('\n').slice(0, 3).join(' ')),
    exit: code => void events.push(`exit ${code}`),
  });
  return events;
}

test('deletes data only after the user has confirmed it', async () => {
  const damage = new DamagedDatabaseError('it does not open');
  // Choice 1 opens the confirmation, 0 cancels it, and the loop returns to the first dialog, where
  // 0 copies and quits.
  expect(await showWithChoices([1, 0, 0], damage)).toEqual([
    'Database Error: Clear All Data',
    'Are you sure you want to clear your device?: Cancel',
    'Database Error: Copy Error and Quit',
    'Database startup error:  DamagedDatabaseError: it does not open',
    'exit 1',
  ]);
  expect(readdirSync(configDir)).toHaveLength(7);

  expect((await showWithChoices([1, 1], damage)).at(-1)).toBe('exit 1');
  expect(readdirSync(configDir).sort()).toEqual(['other-file', 'sql']);
  expect(readdirSync(path.join(configDir, 'sql'))).toEqual([]);
});

// The second row is a `DatabaseFailure`, which would normally allow deleting, but the full disk in
// its cause takes precedence for both text and buttons.
test.each([
  ['a full disk', new SqliteError('disk I/O error', 'SQLITE_FULL'), 'Your disk is full.'],
  [
    'a damaged database that the disk has no room to repair',
    new DatabaseFailure('not repaired', 'databaseErrorDamaged', {
      cause: Object.assign(new Error('no space left'), { code: 'ENOSPC' }),
    }),
    'Your disk is full.',
  ],
  [
    'a fault of the program',
    new TypeError('x is not a function'),
    'TypeError: x is not a function',
  ],
])('explains %s and does not offer to delete the data', async (_, error, cause) => {
  const [box, copied] = await showWithChoices([1, 1], error);
  expect(box).toBe('Database Error: Copy Error and Quit');
  expect(copied).toContain(`Database startup error:  ${cause}`);
  expect(readdirSync(configDir)).toHaveLength(7);
});

test('keeps a database of a newer version and asks for an update', async () => {
  await initializeSql({ configDir, key: TEST_KEY });
  // The write needs the open database, which must then be closed so that the next `initializeSql`
  // reads version 99 afresh.
  writeVessaSchemaVersion(99, assertGlobalInstance());
  close();
  const error = await initializeSql({ configDir, key: TEST_KEY }).catch(error => error);
  expect(await showWithChoices([1, 1], error)).toEqual([
    'Database Error: Copy Error and Quit',
    expect.stringContaining('Install the latest version'),
    'exit 1',
  ]);
});

test('eraseUserData can run again when some or all files are already deleted', () => {
  // The first call now meets a partly deleted folder, and the second finds its work already done.
  rmSync(path.join(configDir, 'attachments.noindex'), { recursive: true });
  eraseUserData(configDir);
  eraseUserData(configDir);
  expect(existsSync(path.join(configDir, 'config.json'))).toBe(false);
});

test('explains a wrong database key or an empty database file without technical terms', async () => {
  const open = () => initializeSql({ configDir, key: 'another key' }).catch(error => error);
  const [, wrongKey] = await showWithChoices([0], await open());
  writeFileSync(path.join(configDir, 'sql', 'db.sqlite'), '');
  const [, emptyFile] = await showWithChoices([0], await open());
  // A sentence must directly follow the heading. A stack trace would put the name of the error
  // class there.
  expect(wrongKey).toMatch(/^Database startup error: {2}The key stored on this device .*\.$/);
  expect(emptyFile).toMatch(/^Database startup error: {2}The file with your messages .*\.$/);
});

test('says that the password is incorrect only if the key does not open the database', async () => {
  const logIn = () => initializeSql({ configDir, key: 'a guess', passwordAttempt: true });
  expect(describeFailedLogin(await logIn().catch(error => error))).toBe('Incorrect password');
  // The same attempt now fails because the database is gone, so the text must not blame the
  // password.
  eraseUserData(configDir);
  expect(describeFailedLogin(await logIn().catch(error => error))).toMatch(
    /^Database Error: .*missing/,
  );
});
