/*
 * Exercises opening, closing, upgrading and re-encrypting the database with real files in a
 * temporary folder. The tests share the one global handle of the process, so a second opening has
 * to follow a `close`, and the cleanup closes a handle that is still open before it deletes the
 * folder. Work that must hit a file size limit or be killed runs in a child process, and the test
 * then opens the same files itself to see which rows survived.
 */
import { once } from 'node:events';
import {
  existsSync,
  mkdtempSync,
  renameSync,
  rmSync,
  statSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { text } from 'node:stream/consumers';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { runChild } from '../testing/run_child';
import { copyTemplateTo, TEST_KEY } from '../testing/template_database';
import { getMessageCount } from './calls/count_messages';
import { getItemById } from './calls/items';
import { saveMessages } from './calls/save_messages';
import { WrongDatabaseKeyError } from './failures';
import { keyDatabase } from './keying';
import { close, initializeSql, removeDB, setSQLPassword } from './lifecycle';
import { dropFtsAndTriggers, hasSecureSearchIndex, setSecureDelete } from './search_index';
import { assertGlobalInstance } from './sql_instance';

const CHILD = new URL('../testing/database_child.ts', import.meta.url);

let configDir: string;
let filePath: string;

beforeEach(() => {
  configDir = mkdtempSync(path.join(tmpdir(), 'zelto-lifecycle-'));
  // Has to match the path that `setDatabasePaths` derives from `configDir`, because tests read,
  // replace and truncate this file directly.
  filePath = path.join(configDir, 'sql', 'db.sqlite');
});

afterEach(() => {
  close();
  rmSync(configDir, { recursive: true, force: true });
});

const open = (key: string) => initializeSql({ configDir, key, passwordAttempt: true });

function save(count: number, body = 'some words') {
  // Ids join the index and the start of the text, such as `0: some words`, so calls with different
  // texts add separate rows.
  const ids = Array.from({ length: count }, (_, index) => `${index}: ${body.slice(0, 30)}`);
  saveMessages(ids.map(id => ({ id, conversationId: '05friend', body, sent_at: 1 })));
}

/** Throws if the search index differs from the texts of the messages. */
function checkSearchIndex(db: Database.Database) {
  // The rank of 1 makes FTS5 compare the index with the content table too, not only check the
  // structure of the index itself.
  db.exec(`INSERT INTO messages_fts(messages_fts, rank) VALUES ('integrity-check', 1)`);
}

test('creates a database in a new folder, and marks it as closed only after a normal close', async () => {
  expect(await initializeSql({ configDir, key: TEST_KEY })).toBe(true);
  await expect(open(TEST_KEY)).rejects.toThrow('Cannot initialize more than once!');
  expect(() => removeDB()).toThrow('Cannot erase database when it is open');
  const db = assertGlobalInstance();
  expect(db.pragma('journal_mode', { simple: true })).toBe('wal');
  expect(db.pragma('secure_delete', { simple: true })).toBe(1);
  expect(db.prepare('SELECT version FROM vorn_schema ORDER BY id').pluck().all()).toEqual(
    Array.from({ length: 59 }, (_, version) => version),
  );
  expect(getItemById('lastShutdownWasGraceful')?.value).toBe(false);

  close();
  close();
  // Read through a separate connection, because `initializeSql` would set the mark to false again.
  const closed = new Database(filePath);
  keyDatabase(closed, TEST_KEY);
  expect(getItemById('lastShutdownWasGraceful', closed)?.value).toBe(true);
  closed.close();
  removeDB();
  expect(existsSync(filePath)).toBe(false);
});

test('if the database cannot be opened, reports the error, keeps the file and allows another attempt', async () => {
  await expect(open(TEST_KEY)).rejects.toThrow('database is missing');
  expect(existsSync(filePath)).toBe(false);
  // An empty file counts as missing even without a password attempt: a new database is created
  // only where no file exists.
  writeFileSync(filePath, '');
  await expect(initializeSql({ configDir, key: TEST_KEY })).rejects.toThrow('database is missing');

  await copyTemplateTo(configDir);
  // A wrong key also takes the rescue path, so the next line checks that the file still opens with
  // the right key afterwards.
  await expect(open('a wrong password')).rejects.toThrow(WrongDatabaseKeyError);
  await open(TEST_KEY);
  close();
  truncateSync(filePath, 1000);
  await expect(open(TEST_KEY)).rejects.toThrow('cut short');
  expect(statSync(filePath).size).toBe(1000);
});

test('upgrades a database file of the old engine, and keeps its rows and search index', async () => {
  await writeOlderFile();
  await open(TEST_KEY);
  const db = assertGlobalInstance();
  // Of 2000 saved rows, the 500 with a rowid divisible by 4 were deleted.
  expect(getMessageCount()).toBe(1500);
  checkSearchIndex(db);
  const pragmas = ['auto_vacuum', 'secure_delete', 'user_version'];
  expect(pragmas.map(name => db.pragma(name, { simple: true }))).toEqual([2, 1, 11]);

  // Opening the database rebuilds a search index that an interrupted upgrade has dropped, or that keeps
  // deleted words.
  for (const spoilIndex of [
    dropFtsAndTriggers,
    (db: Database.Database) => setSecureDelete(db, false),
  ]) {
    // Each round replaces the global handle, so it is looked up anew. The outer `db` is closed
    // after the first round.
    spoilIndex(assertGlobalInstance());
    close();
    await open(TEST_KEY);
    checkSearchIndex(assertGlobalInstance());
    expect(hasSecureSearchIndex(assertGlobalInstance())).toBe(true);
  }
});

test('if the disk is full, reports the error and loses no row', async () => {
  await writeOlderFile();
  // The size limit makes writing fail in the child as a full disk would. Opening without the limit
  // must then still find the old rows.
  const child = runChild(CHILD, ['open', configDir, TEST_KEY], { maxFileKiB: 400 });
  expect(await text(child.stdout!)).toMatch(/^failed: .*disk/);
  await open(TEST_KEY);
  expect(getMessageCount()).toBe(1500);

  const db = assertGlobalInstance();
  const pages = db.pragma('page_count', { simple: true }) as number;
  // Leaves room for 20 more pages: the 20 short messages fit, but 1000 messages of 500 characters
  // do not. The failed save must leave none of its rows, hence 1520.
  db.pragma(`max_page_count = ${pages + 20}`);
  save(20, 'there is still room');
  expect(() => save(1000, 'x'.repeat(500))).toThrow('full');
  expect(getMessageCount()).toBe(1520);
  db.pragma(`max_page_count = ${pages + 1000}`);
  save(1, 'there is room again');
  expect(getMessageCount()).toBe(1521);
  checkSearchIndex(db);
});

test.each([
  ['a pass phrase with a quote', "it's a phrase"],
  ['digits alone', 'abcdef123456'],
  ['a new raw key', 'f'.repeat(64)],
])('opens the database with %s after setting it as the password', async (_, password) => {
  await copyTemplateTo(configDir);
  await open(TEST_KEY);
  save(10);
  setSQLPassword(password);
  save(10, 'written with the new key');
  close();
  await expect(open(TEST_KEY)).rejects.toThrow(WrongDatabaseKeyError);
  await open(password);
  expect(getMessageCount()).toBe(20);
});

test('setSQLPassword throws while another connection is writing, and the old key stays valid', async () => {
  await copyTemplateTo(configDir);
  await open(TEST_KEY);
  assertGlobalInstance().pragma('busy_timeout = 0');
  const other = new Database(filePath);
  keyDatabase(other, TEST_KEY);
  other.exec('BEGIN IMMEDIATE');
  // The failed call opens the file again with the old key before it throws, so `save` below works
  // without another `initializeSql`.
  expect(() => setSQLPassword('a new phrase')).toThrow('locked');
  other.exec('ROLLBACK');
  other.close();
  save(10);
  close();
  await open(TEST_KEY);
  expect(getMessageCount()).toBe(10);
});

test('keeps the old password if the disk is too full for a new one', async () => {
  await copyTemplateTo(configDir);
  await open(TEST_KEY);
  save(2000, 'long words'.repeat(20));
  close();
  const child = runChild(CHILD, ['changePassword', configDir, TEST_KEY], { maxFileKiB: 500 });
  expect(await text(child.stdout!)).toMatch(/^failed: .*\nafter the change\n/);
  await open(TEST_KEY);
  // The extra row is the one that the child saves after the failed change. Writing it with the
  // wrong key would damage the file, which `quick_check` would report.
  expect(getMessageCount()).toBe(2001);
  expect(assertGlobalInstance().pragma('quick_check', { simple: true })).toBe('ok');
});

test('loses no committed row when the process is killed', async () => {
  await copyTemplateTo(configDir);
  const child = runChild(CHILD, ['saveMany', configDir, TEST_KEY]);
  let output = '';
  for await (const chunk of child.stdout!) {
    output += chunk;
    if (output.includes('message-400\n')) child.kill('SIGKILL');
  }
  // The output can end before the process does. If the exit has already happened, waiting for the
  // event would never finish.
  if (child.exitCode === null && child.signalCode === null) await once(child, 'exit');
  expect(child.signalCode).toBe('SIGKILL');

  await open(TEST_KEY);
  const ids = new Set(assertGlobalInstance().prepare('SELECT id FROM messages').pluck().all());
  // The last piece is either empty or an id that the kill cut off, so it does not count as
  // reported.
  const committed = output.split('\n').slice(0, -1);
  expect(committed.length).toBeGreaterThanOrEqual(400);
  // Checked in one direction only, since a row may be committed before its id is printed.
  expect(committed.filter(id => !ids.has(id))).toEqual([]);
  checkSearchIndex(assertGlobalInstance());
});

/** Writes a file in the format of the old engine, with gaps between the row numbers. */
async function writeOlderFile() {
  await copyTemplateTo(configDir);
  await open(TEST_KEY);
  save(2000);
  const db = assertGlobalInstance();
  // The search index refers to messages by rowid, so an upgrade that closed these gaps by
  // renumbering would no longer match it.
  db.exec('DELETE FROM messages WHERE rowid % 4 = 0');
  const olderPath = path.join(configDir, 'older.sqlite');
  // The compatibility setting must precede the export, which writes the first pages. The export
  // does not copy `user_version`, so it is set separately.
  db.exec(`
    ATTACH '${olderPath}' AS older KEY "x'${TEST_KEY}'";
    PRAGMA older.cipher_compatibility = 3;
    SELECT sqlcipher_export('older');
    PRAGMA older.user_version = 11;
    DETACH older;`);
  close();
  removeDB();
  renameSync(olderPath, filePath);
}
