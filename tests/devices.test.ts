/** Two people, one of them with two devices, each in a window of its own on one network. */
import path from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type {} from './devices_page';
import { Inbox } from './inbox';
import { sharePeople } from './shared_inbox';

/** Three windows on a busy machine. */
const PATIENCE = 180_000;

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
    await page.evaluate(() => window.chat.tellWhatIsRead());
  }
}, PATIENCE);
afterAll(() => laptop.stop());

type Chat = Window['chat'];

/** Ours with them, or theirs with us. */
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

test(
  'what people write, answer, feel, read and take back is on all three devices',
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
  'a message that disappears goes everywhere at once',
  async () => {
    // Writing also marks earlier messages as read. Wait until that has been sent.
    await act(laptop, 'read');
    await expect
      .poll(() => act(friend, 'look'), { timeout: 30_000 })
      .toContain('At six, to them, read, 👍 theirs');
    const [before, theirs] = [await act(phone, 'look'), await act(friend, 'look')];
    await act(laptop, 'letMessagesDisappear', 12);
    await act(laptop, 'write', 'the code is 4711');
    const message = 'the code is 4711';
    await waitForAll([...before, `${message}, sent`], [...theirs, message]);
    const ends = await Promise.all(
      [phone, laptop, friend].map(async inbox => {
        await expect
          .poll(async () => (await act(inbox, 'look')).join(), { timeout: 30_000, interval: 50 })
          .not.toContain(message);
        return Date.now();
      }),
    );
    expect(Math.max(...ends) - Math.min(...ends)).toBeLessThan(2000);
  },
  PATIENCE,
);
