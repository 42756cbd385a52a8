/*
 * Runs a phone and a laptop that share account 1, and a friend with account 2, against a local
 * network that is started once for all tests. Tests act on a device through `do`, upload its
 * changes with `push`, fetch with `poll` and read the outcome with `look`. Since changes need time
 * to arrive, most expectations are polled until they hold or `PATIENCE` runs out. The tests share
 * devices and conversations, so their order matters: each one starts from the state that the
 * previous one left.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Network, startNetwork } from '../../devnet/network';
import { sleepFor } from '../util/promise';
import { type Device, endDevices, startDevice } from './testing/start_device';

/**
 * This count also extends the test's time limit: 10 rounds give 180 + 100 = 280 seconds. With 0
 * the rounds are skipped, and only the final synchronisation is tested.
 */
const KILLS = Number(process.env.DEVICE_KILLS ?? 4);
const PATIENCE = { timeout: 60_000 };

let network: Network;
/**
 * `restart` replaces the phone and the laptop. Read these variables at the moment of use, and
 * don't keep a device across a restart.
 */
let phone: Device;
let laptop: Device;
let friend: Device;
/**
 * Each account ID also names a chat: the friend writes to `us`, while the phone and the laptop
 * find that chat under `them`.
 */
let us: string;
let them: string;

beforeAll(async () => {
  network = await startNetwork();
  [phone, laptop, friend] = await Promise.all(
    [1, 1, 2].map(number => startDevice(network, number)),
  );
  [us, them] = await Promise.all([phone, friend].map(device => device.do('getAccountId')));
}, 120_000);
afterAll(async () => {
  await endDevices([phone, laptop, friend]);
  await network.stop();
});

/**
 * Starts the device again with the same account and folder, so that the new process finds what the
 * killed one had saved. Until the start is complete, the variable still refers to the killed
 * device.
 */
async function restart(name: 'phone' | 'laptop'): Promise<void> {
  const device = name === 'phone' ? phone : laptop;
  await device.kill();
  const restarted = await startDevice(network, 1, device.folder);
  if (name === 'phone') phone = restarted;
  else laptop = restarted;
}

/** Uploads the changes of `from` and polls with `to`, until `to` shows the expected chat. */
async function bring(from: Device, to: Device, chat: string, expected: object): Promise<void> {
  await expect
    .poll(async () => {
      // The push has to come first, so that the poll of the same round can already fetch the
      // changes. Both are repeated because one round may not be enough.
      await from.do('push');
      await to.do('poll');
      return to.do('look', chat);
    }, PATIENCE)
    .toMatchObject(expected);
}

/**
 * Unlike `bring`, this compares the whole list, so an additional, repeated or misplaced message
 * fails. While the device has no such chat, the value is undefined and polling continues.
 */
async function waitForMessages(device: Device, chat: string, ...messages: string[]): Promise<void> {
  await expect
    .poll(async () => {
      await device.do('poll');
      return (await device.do('look', chat))?.messages;
    }, PATIENCE)
    .toEqual(messages);
}

test(
  'shows changes from one device on the other',
  async () => {
    await friend.do('rename', 'Benedict');
    await friend.do('write', us, 'Hello');
    for (const device of [phone, laptop]) await waitForMessages(device, them, 'Hello');

    await phone.do('rename', 'Ada');
    await phone.do('nickname', them, 'Ben');
    await phone.do('pin', them, true);
    await phone.do('read', them);
    // The account's own name is read from the chat with itself.
    await bring(phone, laptop, us, { name: 'Ada' });
    const chat = { name: 'Benedict', nickname: 'Ben', priority: 1, unreadCount: 0 };
    await bring(phone, laptop, them, chat);

    await laptop.do('block', them, true);
    await laptop.do('markUnread', them);
    await laptop.do('pin', them, false);
    const changed = { priority: 0, isBlocked: true, isMarkedUnread: true, nickname: 'Ben' };
    // The nickname was set on the phone. Expecting it here shows that the laptop's upload has not
    // overwritten the phone's earlier edit.
    await bring(laptop, phone, them, changed);
    await phone.do('block', them, false);
    await bring(phone, laptop, them, { ...changed, isBlocked: false });
    // `bring` checks only the listed fields. This compares everything that `look` returns.
    expect(await laptop.do('look', them)).toEqual(await phone.do('look', them));
  },
  5 * PATIENCE.timeout,
);

test(
  'two devices agree after separate edits, although they are killed at random',
  async () => {
    // The state that both devices must reach. It starts with what the previous test left, and
    // changes only after a device has confirmed an edit, so a confirmed edit must survive the
    // kills.
    const kept = { nickname: 'Ben', priority: 0, isBlocked: false };
    const random = (count: number) => Math.floor(Math.random() * count);
    // The phone edits only the nickname, and the laptop only the pin and the block. The devices
    // never compete for a field, so the expected result does not depend on whose upload comes
    // first.
    const edits = [
      async () => {
        const nickname = `Ben ${random(1000)}`;
        await phone.do('nickname', them, nickname);
        kept.nickname = nickname;
      },
      async () => {
        const isPinned = kept.priority === 0;
        await laptop.do('pin', them, isPinned);
        kept.priority = isPinned ? 1 : 0;
      },
      async () => {
        await laptop.do('block', them, !kept.isBlocked);
        kept.isBlocked = !kept.isBlocked;
      },
    ];
    for (let kills = 0; kills < KILLS; kills++) {
      // One to four edits, since `random(4)` gives 0 to 3 and the loop includes 0. The loop after
      // the pause makes none to two.
      for (let count = random(4); count >= 0; count--) await edits[random(edits.length)]();
      const unheard = [phone, laptop].flatMap(device => [device.do('push'), device.do('poll')]);
      // These calls are deliberately not awaited, so that the kill can interrupt them. The empty
      // handler keeps a call that fails with its device from being reported as an unhandled
      // rejection.
      for (const call of unheard) call.catch(() => {});
      await sleepFor(random(100));
      for (let count = random(3); count > 0; count--) await edits[random(edits.length)]();
      await (random(2) === 0 ? restart('phone') : restart('laptop'));
    }
    await bring(laptop, phone, them, kept);
    await bring(phone, laptop, them, kept);
    // The laptop's view is read once, before the exchange begins. The phone must then match all of
    // its fields, not only those in `kept`.
    await bring(laptop, phone, them, (await laptop.do('look', them)) ?? {});
    // Synchronising once more must not change the conversation again.
    await bring(phone, laptop, them, kept);
  },
  3 * PATIENCE.timeout + 10_000 * KILLS,
);

const CONTACT = { nickname: 'Ben', isApproved: true, isTrusted: true, isMuted: true };
const STRANGER = { nickname: null, isApproved: false, isTrusted: false, isMuted: false };
/**
 * What both of our devices show after the named action on one of them, followed by another message from the
 * friend.
 */
const ENDS = {
  'delete conversation': { ...CONTACT, priority: 0, isBlocked: false, messages: ['after'] },
  'delete contact': { ...STRANGER, priority: 0, isBlocked: false, messages: ['after'] },
  block: { ...CONTACT, priority: 0, isBlocked: true, messages: ['before'] },
  'block, then delete contact': { ...STRANGER, priority: -1, isBlocked: true, messages: [] },
  // After unblocking, messages from the friend arrive again.
  unblock: { ...STRANGER, priority: 0, isBlocked: false, messages: ['after'] },
  'decline request': { ...STRANGER, priority: 0, isBlocked: false, messages: ['after'] },
  'decline request and block': { ...STRANGER, priority: -1, isBlocked: true, messages: [] },
};

function countMessagesForFriend(): number {
  // Reads the storage of one node directly, without going through a device. Only the difference
  // between two counts matters, so older messages do no harm.
  const [node] = network.swarmOf(them);
  return [...node.context.messages.listAfter(them, 0, '')].length;
}

/** Waits for the next full second, since deletions and blocks are dated in whole seconds. */
const waitForNextSecond = () => sleepFor(1000 - (Date.now() % 1000));

/**
 * Chooses the calls by the wording of the keys in `ENDS`, so rename those with care. "decline
 * request and block" must be caught by the first word, or it would run `block`. "unblock" contains
 * "block" too, and passes false. "block, then delete contact" runs two calls.
 */
async function end(how: keyof typeof ENDS): Promise<void> {
  if (how === 'delete conversation') await phone.do('removeChat', them);
  if (how.startsWith('decline')) await phone.do('decline', them, how.endsWith('block'));
  else if (how.includes('block')) await phone.do('block', them, how !== 'unblock');
  if (how.endsWith('delete contact')) await phone.do('remove', them);
}

test(
  'deleting, blocking and declining also take effect on a second device, and send nothing to the friend',
  async () => {
    // Waits until the friend's device reports the message as sent, so that the following steps
    // don't race with the sending.
    const write = async (body: string) => {
      await friend.do('write', us, body);
      const isSent = async () => (await friend.do('readChat', us)).at(-1);
      await expect.poll(isSent, PATIENCE).toMatchObject({ text: body, status: 'sent' });
    };
    // The order of `ENDS` matters. "unblock" needs the blocked stranger from the case before it,
    // and its message "after" is the request that "decline request" answers. That case leaves the
    // request for the last one.
    for (const [how, expected] of Object.entries(ENDS)) {
      // For these actions, make the friend a contact first. Unblocking and declining need the message request
      // that the previous case has left.
      if (how !== 'unblock' && !how.startsWith('decline')) {
        await phone.do('block', them, false);
        await waitForNextSecond();
        await phone.do('removeChat', them);
        await write('before');
        await expect
          .poll(async () => {
            await phone.do('poll');
            return (await phone.do('look', them))?.messages;
          }, PATIENCE)
          .toContain('before');
        await phone.do('accept', them);
        await phone.do('nickname', them, 'Ben');
        await bring(phone, laptop, them, { nickname: 'Ben', isApproved: true, isBlocked: false });
        for (const device of [phone, laptop]) await device.do('trust', them);
        // The friend must know of the approval before messages are counted. Otherwise a late
        // approval could look like something that the tested action sent.
        await bring(phone, friend, us, { didApproveMe: true });
      }
      // Puts the action in a later second than the preparation. At 5.2 and 5.8 seconds, both would
      // be dated 5.
      await waitForNextSecond();
      const told = countMessagesForFriend();
      await end(how as keyof typeof ENDS);
      await phone.do('push');
      expect(countMessagesForFriend(), how).toBe(told);

      // The date of the last action may be up to a second in the future, if the action followed another edit.
      // Wait until it is past.
      for (const _ of [1, 2]) await waitForNextSecond();
      await write('after');
      for (const device of [phone, laptop]) {
        const look = async () => {
          await phone.do('push');
          await device.do('poll');
          // A missing nickname becomes null, as `STRANGER` expects, and messages without text are
          // dropped, so that the lists in `ENDS` need to name only real texts.
          const { messages, nickname = null, ...chat } = (await device.do('look', them))!;
          return { ...chat, nickname, messages: messages.filter(Boolean) };
        };
        await expect.poll(look, { ...PATIENCE, message: how }).toMatchObject(expected);
      }
    }
  },
  5 * PATIENCE.timeout,
);

test(
  'if one device deletes or declines a chat while the other is offline, the later decision holds on both',
  async () => {
    const others = await Promise.all([3, 4, 5].map(number => startDevice(network, number)));
    const ids = await Promise.all(others.map(other => other.do('getAccountId')));
    const [asker, deleted, former] = ids;
    for (const [index, other] of others.entries()) {
      await other.do('write', us, 'Hello');
      for (const device of [phone, laptop]) await waitForMessages(device, ids[index], 'Hello');
    }
    // The first of the three stays an unanswered request, because its chat is to be declined on
    // one device and accepted on the other.
    for (const id of [deleted, former]) {
      await phone.do('accept', id);
      await bring(phone, laptop, id, { isApproved: true });
    }
    // The laptop can't send this text before the phone has deleted the chat.
    await laptop.do('setOnline', false);
    await laptop.do('write', deleted, 'written offline');
    await phone.do('write', former, 'Goodbye');
    await expect
      .poll(async () => (await phone.do('readChat', former)).at(-1), PATIENCE)
      .toMatchObject({ text: 'Goodbye', status: 'sent' });

    await waitForNextSecond();
    await phone.do('decline', asker);
    await phone.do('removeChat', deleted);
    await phone.do('remove', former);
    // Makes the laptop's acceptance the later decision, by at least one whole second, although it
    // is made offline.
    for (const _ of [1, 2]) await waitForNextSecond();
    await laptop.do('accept', asker);
    await laptop.do('setOnline', true);
    await expect
      .poll(async () => (await laptop.do('readChat', deleted)).at(-1), PATIENCE)
      .toMatchObject({ text: 'written offline', status: 'sent' });

    // The acceptance is later than the decline, so it wins. The offline text is sent after the
    // deletion, so it alone remains. Nothing follows the removal of the last contact, so that chat
    // stays empty.
    const ends = {
      [asker]: { isApproved: true, priority: 0 },
      [deleted]: { isApproved: true, priority: 0, messages: ['written offline'] },
      [former]: { isApproved: false, messages: [] },
    };
    for (const [id, expected] of Object.entries(ends)) {
      await bring(phone, laptop, id, expected);
      // The opposite direction shows that the laptop's upload does not bring back what the phone
      // has removed.
      await bring(laptop, phone, id, expected);
    }
    await endDevices(others);
  },
  5 * PATIENCE.timeout,
);
