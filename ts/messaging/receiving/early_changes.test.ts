/*
 * Delivers changes before the messages they belong to and checks the chat that results. The setup
 * opens the chat with Alice, approves it and turns read receipts on. The test then goes through
 * three rounds of sending and polling: Alice's changes, a flood from Bob, and finally the
 * messages. The first poll must come before the messages are sent, or the changes would no longer
 * be early.
 */
import { beforeAll, expect, test } from 'vitest';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { share } from '../../util/testing/share';
import { ConvoHub } from '../conversations/registry';
import { StoredMessages } from '../messages/stored_messages';
import { connectMessenger } from '../testing/connect_messenger';

/** The numbers of the test accounts. */
const [US, ALICE, BOB] = [1, 2, 3];
const page = share(connectMessenger, 'end');
let alice: string;

beforeAll(async () => {
  alice = await page.makeId(ALICE);
  await (await ConvoHub.use().getOrCreateAndWait(alice, 'private')).setIsApproved(true);
  await Storage.put(SettingsKey.settingsReadReceipt, true);
});

const readMessages = async () =>
  (await StoredMessages.getMessagesByConversation(alice)).messages.map(({ attributes }) => ({
    body: attributes.body,
    reactions: Object.keys(attributes.reacts ?? {}),
    readers: attributes.read_by ?? [],
  }));

test('applies deletions, reactions and read receipts that arrive before their message, even after a restart', async () => {
  // The changes name their message by author and time, so the two messages need different times.
  // We write the one at `ours`, Alice the one at `slip`.
  const [ours, slip] = [Date.now() - 2000, Date.now() - 1000];
  const reaction = { id: ours, author: page.us, emoji: '🎉', action: 0 };
  await page.send(ALICE, [
    { dataMessage: { reaction } },
    { receiptMessage: { type: 1, timestamp: [ours] } },
    { unsendRequest: { timestamp: slip, author: alice } },
  ]);
  await page.poll();
  // Others can't displace these changes by sending many of their own.
  const bob = await page.makeId(BOB);
  // 400 is more than the 300 changes kept for one sender, so Bob pushes out 100 of his own and
  // none of Alice's.
  await page.send(
    BOB,
    Array.from({ length: 400 }, (_, index) => ({
      unsendRequest: { timestamp: 1 + index, author: bob },
    })),
  );
  await page.poll();
  // Stands in for the restart.
  await Storage.fetch();

  await page.send(ALICE, [{ dataMessage: { body: 'a slip' }, sentAt: slip }]);
  await page.send(US, [{ dataMessage: { body: 'We won!', syncTarget: alice }, sentAt: ours }]);
  await page.poll();
  expect(await readMessages()).toEqual([{ body: 'We won!', reactions: ['🎉'], readers: [alice] }]);
  const stored = Object.values(Storage.get<object>(SettingsKey.earlyChanges, {})).flat();
  // At most 300 of Bob's changes and Alice's three can remain, which makes 303.
  expect(stored.length).toBeLessThan(400);
});
