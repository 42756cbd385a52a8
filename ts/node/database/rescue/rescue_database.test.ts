/*
 * Damages chosen pages of an encrypted database and checks how much can still be read afterwards.
 * Each test gets its own directory with a copy of the template, protected by a password and filled
 * with 3,000 messages. A test picks pages while the database is open, closes it, overwrites some
 * bytes and opens it again. The directory, the path and the mock are shared variables that are
 * renewed or cleared before each test.
 */
import { closeSync, mkdtempSync, openSync, readdirSync, rmSync, writeSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { copyTemplateTo, TEST_KEY } from '../../testing/template_database';
import { getAllItems } from '../calls/items';
import { saveMessages } from '../calls/save_messages';
import { searchMessages } from '../calls/search';
import { FRIEND, GROUP, makeMessage, saveOurKeys } from '../calls/testing';
import { close, initializeSql, removeDB, setSQLPassword } from '../lifecycle';
import { sqlNode } from '../sql';
import { callSqlOperation } from '../sql_channel';
import { assertGlobalInstance } from '../sql_instance';

/**
 * The spaces keep this from being read as hexadecimal digits, and the apostrophe would end a
 * quoted SQL string if it were not escaped.
 */
const PASSWORD = "a phrase that isn't a raw key";
/**
 * Has to match the page size of the file, since `damage` calculates positions from it.
 */
const PAGE_BYTES = 4096;
const MESSAGES = 3000;

interface Page {
  number: number;
  /** The table or index to which the page belongs, followed by "leaf" or "internal". */
  place: string;
  rows: number;
}

let configDir: string;
let filePath: string;
const showRescue = vi.fn();

const open = () => initializeSql({ configDir, key: PASSWORD, passwordAttempt: true, showRescue });

/** Messages of different lengths. Some take several pages. */
const messages = Array.from({ length: MESSAGES }, (_, number) =>
  makeMessage({
    conversationId: number % 2 ? FRIEND : GROUP,
    body: `größer ${number} `.repeat(number % 500 === 0 ? 1000 : number % 20),
    sent_at: number,
  }),
);

const saved = new Map(messages.map(message => [message.id, message]));

// The template opens with `TEST_KEY`; only then can the password replace it, which `open` uses
// later. The mock is cleared last, so that only calls during the test count.
beforeEach(async () => {
  configDir = mkdtempSync(path.join(tmpdir(), 'zelto-rescue-'));
  filePath = await copyTemplateTo(configDir);
  await initializeSql({ configDir, key: TEST_KEY });
  setSQLPassword(PASSWORD);
  saveOurKeys();
  saveMessages(messages);
  showRescue.mockClear();
});

afterEach(() => {
  close();
  rmSync(configDir, { recursive: true, force: true });
});

function listPages(): Page[] {
  // The table `dbstat` has one row per page. On a leaf of a table, `ncell` is the number of its
  // rows.
  const query = `SELECT pageno AS number, name || ' ' || pagetype AS place, ncell AS rows FROM dbstat`;
  return assertGlobalInstance().prepare(query).all() as Page[];
}

function damage(pages: number[]) {
  const file = openSync(filePath, 'r+');
  // Page 3 is hit at 2 * 4096 + 1000 = 9192. Six changed bytes are enough to make the checksum
  // wrong, and with it the whole page unreadable.
  for (const number of pages) writeSync(file, 'damage', (number - 1) * PAGE_BYTES + 1000);
  closeSync(file);
}

/** Loads the messages of both conversations with the query that the screens use. */
async function loadMessages() {
  const load = async (conversationId: string) =>
    callSqlOperation(1, 'getLastMessagesByConversation', [{ conversationId, limit: MESSAGES }]);
  return [await load(FRIEND), await load(GROUP)].flat() as typeof messages;
}

test('opens a database with ten damaged pages, and returns all messages that can be read', async () => {
  const pages = listPages();
  const items = getAllItems();
  const leaves = pages.filter(({ place }) => place === 'messages leaf').slice(100, 103);
  const places = [
    'sqlite_schema internal',
    'sqlite_schema leaf',
    'messages internal',
    'messages_conversation_type leaf',
    'messages_fts_data leaf',
    'messages_fts_idx leaf',
  ];
  // A place without a page makes this throw, so the test cannot quietly damage less than intended.
  const others = places.map(place => pages.find(page => page.place === place)!.number);
  close();
  // Damage the second page as well, which stores the parent page of each page.
  damage([2, ...others, ...leaves.map(({ number }) => number)]);

  await open();
  // Only rows on the three damaged leaves may be missing. The other seven damaged pages must not
  // cost any message.
  const lost = leaves.reduce((sum, { rows }) => sum + rows, 0);
  const shown = await loadMessages();
  expect(lost).toBeGreaterThan(0);
  expect(showRescue.mock.calls).toEqual([[MESSAGES - lost]]);
  expect(shown).toHaveLength(MESSAGES - lost);
  expect(shown).toEqual(shown.map(({ id }) => saved.get(id)));
  expect(getAllItems()).toEqual(items);
  // Pages of the search index were damaged too, so a hit shows that the search works again.
  expect(searchMessages('größer 2999', 5)).toHaveLength(1);

  expect(readdirSync(path.dirname(filePath)).join()).toMatch(/damaged/);
  // The copy of the damaged file must disappear once the password changes.
  setSQLPassword('a new password, which the damaged file does not know');
  expect(readdirSync(path.dirname(filePath)).join()).not.toMatch(/damaged/);
});

test('repairs damage that is found while reading and saving messages', async () => {
  const { number, rows } = listPages().filter(({ place }) => place === 'messages leaf')[100];
  close();
  damage([number]);
  await open();
  // Opening does not notice this page; the damage comes to light in the calls below.
  expect(showRescue).not.toHaveBeenCalled();

  // Both calls start together, yet the user may be told only once, and the new message must not
  // get lost.
  const [shown] = await Promise.all([
    loadMessages(),
    callSqlOperation(2, 'saveMessage', [makeMessage({ id: 'new' })]),
  ]);
  expect(showRescue).toHaveBeenCalledOnce();
  expect(shown.length).toBeGreaterThanOrEqual(MESSAGES - rows);
  expect(sqlNode.getMessageById('new')).not.toBeNull();
  close();
  removeDB();
  expect(readdirSync(path.dirname(filePath))).toEqual([]);
});

test('keeps the damaged database if the keys of the account cannot be read', async () => {
  const pages = listPages().filter(({ place }) => place.startsWith('items '));
  close();
  // Covers the table `items` with all its pages, so no key can be left to read.
  damage(pages.map(({ number }) => number));
  await expect(open()).rejects.toMatchObject({ explanation: 'databaseErrorKeysLost' });
  expect(readdirSync(path.dirname(filePath))).toEqual(['db.sqlite']);
});
