/** Tests chats between two people, one of whom has two devices. Each device has its own window. */
import { readdir, readFile } from 'node:fs/promises';
import path from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openAndMigrateDatabase } from '../ts/node/database/migrations/pellam_migrations';
import { DURATION } from '../ts/util/constants';
import type {} from './devices_page';
import { Inbox } from './inbox';
import { startNotifications } from './notifications';
import { sharePeople } from './shared_inbox';

/** How long a test with three windows may take on a busy machine, in milliseconds. */
const PATIENCE = 180_000;

let desktop: Awaited<ReturnType<typeof startNotifications>>;
beforeAll(async () => {
  desktop = await startNotifications();
});
afterAll(() => desktop?.stop());

const module = path.join(import.meta.dirname, 'devices_page.ts');
const people = sharePeople(['Amaka', 'Bisi'], { module });
const [phone, friend] = people.inboxes;
const laptop = new Inbox();
let us: string;
let them: string;

beforeAll(async () => {
  const words = await phone.page.evaluate(() => window.inbox.getWords());
  await laptop.start({ module, words, config: { deployment: people.network.deployment } });
  [us, them] = await Promise.all([phone.readId(), friend.readId()]);
  await laptop.addFriend('Bisi', them);
  for (const { page } of [phone, laptop, friend]) {
    await page.evaluate(() => window.chat.turnOnReadReceipts());
  }
}, PATIENCE);
afterAll(() => laptop.stop());

type Chat = Window['chat'];

/** Calls a function of `window.chat` for the chat between us and our friend, on any of the three devices. */
function act<Name extends keyof Chat>(
  inbox: Inbox,
  name: Name,
  ...args: Parameters<Chat[Name]> extends [string, ...infer Rest] ? Rest : []
) {
  const call: { action: keyof Chat; given: unknown[] } = {
    action: name,
    given: [inbox === friend ? us : them, ...args],
  };
  return inbox.page.evaluate(
    ({ action, given }) => (window.chat[action] as (...all: unknown[]) => unknown)(...given),
    call,
  ) as ReturnType<Chat[Name]>;
}

async function waitForAll(ours: string[], theirs: string[]): Promise<void> {
  const patience = { timeout: 30_000, interval: 200 };
  for (const inbox of [phone, laptop]) {
    await expect.poll(() => act(inbox, 'look'), patience).toEqual(ours);
  }
  await expect.poll(() => act(friend, 'look'), patience).toEqual(theirs);
}

function setNetworkAhead(skewMs: number): void {
  people.network.faults.clear();
  people.network.faults.add({ skewMs });
}

test(
  'shows messages, replies, reactions, read receipts and deletions on all three devices',
  async () => {
    await act(phone, 'write', 'Shall we meet?');
    await act(phone, 'write', 'oops');
    await waitForAll(['Shall we meet?, sent', 'oops, sent'], ['Shall we meet?', 'oops']);

    await act(friend, 'read');
    await act(friend, 'answer', 'Shall we meet?', 'At six');
    await act(friend, 'react', 'Shall we meet?', '🎉');
    await waitForAll(
      ['Shall we meet?, read, 🎉 theirs', 'oops, read', 'At six, to us'],
      ['Shall we meet?, 🎉 ours', 'oops', 'At six, to them, sent'],
    );

    await act(laptop, 'react', 'At six', '👍');
    await act(phone, 'deleteForEveryone', 'oops');
    await waitForAll(
      ['Shall we meet?, read, 🎉 theirs', 'deleted', 'At six, to us, 👍 ours'],
      ['Shall we meet?, 🎉 ours', 'deleted', 'At six, to them, sent, 👍 theirs'],
    );
  },
  PATIENCE,
);

test(
  'removes a disappearing message from all devices at the same time',
  async () => {
    // Mark all messages as read now. Otherwise writing a message would do that, and change the lists that are
    // stored below.
    await act(laptop, 'read');
    await expect
      .poll(() => act(friend, 'look'), { timeout: 30_000 })
      .toContain('At six, to them, read, 👍 theirs');
    const [before, theirs] = [await act(phone, 'look'), await act(friend, 'look')];
    await act(laptop, 'letMessagesDisappear', DURATION.HOURS / DURATION.SECONDS);
    const message = 'the code is 4711';
    await act(laptop, 'write', message);
    await waitForAll([...before, `${message}, sent`], [...theirs, message]);
    const ends = await Promise.all(
      [phone, laptop, friend].map(inbox => act(inbox, 'readEnd', message)),
    );
    expect(Math.max(...ends) - Math.min(...ends)).toBeLessThan(2000);
    // Let the last seconds pass by themselves, so that the timers of the devices end.
    setNetworkAhead(Math.min(...ends) - Date.now() - 5000);
    await waitForAll(before, theirs);
  },
  PATIENCE,
);

test(
  'deleted, cleared and expired messages leave no trace on any device',
  async () => {
    const { page } = phone;
    const ways: Array<[word: string, letGo: () => unknown]> = [
      ['xylograph', () => act(friend, 'deleteForEveryone', 'xylograph')],
      ['quixotry', () => act(phone, 'clear')],
      ['zugzwang', () => setNetworkAhead(DURATION.DAYS)],
    ];
    for (const inbox of [phone, laptop]) await act(inbox, 'trust');
    for (const inbox of [laptop, friend]) {
      await inbox.page.evaluate(() => window.chat.pretendFocus(true));
    }
    await act(friend, 'letMessagesDisappear', DURATION.HOURS / DURATION.SECONDS);
    for (const [word, letGo] of ways) {
      await page.evaluate(() => window.chat.pretendFocus(false));
      await act(friend, 'writeWithFile', word);
      await expect.poll(() => desktop.readShown(), { timeout: 60_000 }).toContain(word);

      await page.evaluate(() => window.chat.pretendFocus(true));
      desktop.clickLast();
      const message = page.getByRole('article', { name: word });
      await message.getByText(`${word}.txt`).waitFor();
      await message.getByText(word, { exact: true }).click({ button: 'right' });
      await page.getByRole('menuitem', { name: 'Reply' }).click();
      await act(phone, 'answer', word, 'noted');
      await page.getByPlaceholder('Search chats and messages').fill(word.slice(0, 4));
      await expect.poll(() => page.getByText(word).count()).toBeGreaterThan(3);
      for (const place of ['the page', 'the store', ATTACHMENTS]) {
        await expect
          .poll(async () => (await findTraces(phone, word)).join(), { timeout: 30_000 })
          .toContain(place);
      }

      await letGo();
      await expect.poll(() => findTraces(phone, word), { timeout: 60_000 }).toEqual([]);
      await page.keyboard.press('Escape');
    }

    // By now, the messages that were only cleared on the phone have expired on the other devices as well. So
    // no device may contain any trace of them.
    for (const inbox of [phone, laptop, friend]) {
      for (const [word] of ways) {
        await expect.poll(() => findTraces(inbox, word), { timeout: 60_000 }).toEqual([]);
      }
      await inbox.page.evaluate(() => window.chat.write(window.inbox.ourId(), 'This one stays'));
      await inbox.application.end();
      const database = await readDatabase(inbox);
      expect(database.includes('This one stays')).toBe(true);
      expect(ways.filter(([word]) => database.includes(word))).toEqual([]);
      for (const file of await findFiles(inbox)) {
        const content = await readFile(file);
        expect(
          ways.filter(([word]) => content.includes(word)).map(([word]) => [word, file]),
        ).toEqual([]);
      }
    }
  },
  2 * PATIENCE,
);

const ATTACHMENTS = 'attachments.noindex';

async function findFiles({ application }: Inbox, folder = ''): Promise<string[]> {
  const root = path.join(application.userDataPath, folder);
  const entries = await readdir(root, { recursive: true, withFileTypes: true });
  return entries
    .filter(entry => entry.isFile())
    .map(({ parentPath, name }) => path.join(parentPath, name));
}

/**
 * Returns where a word still occurs while the application runs: in the page, the store, a notification or
 * files.
 */
async function findTraces(inbox: Inbox, word: string): Promise<string[]> {
  return [
    ...(await inbox.page.evaluate(word => window.chat.findTraces(word), word)),
    ...(desktop.readShown().includes(word) ? ['a notification'] : []),
    // These files are encrypted, so their content can't be searched. None of them may be left.
    ...(await findFiles(inbox, ATTACHMENTS)),
  ];
}

/** Returns the content of all tables, including those of the search index. */
async function readDatabase({ application }: Inbox): Promise<string> {
  const folder = application.userDataPath;
  const { key } = JSON.parse(await readFile(path.join(folder, 'config.json'), 'utf8'));
  const db = openAndMigrateDatabase(path.join(folder, 'sql', 'db.sqlite'), key)!;
  const tables = db.prepare(`SELECT name FROM sqlite_master WHERE type = 'table'`).pluck().all();
  const values = tables.flatMap(table => db.prepare(`SELECT * FROM "${table}"`).raw().all().flat());
  db.close();
  return values
    .map(value => (value instanceof Uint8Array ? Buffer.from(value).toString('latin1') : value))
    .join('\n');
}
