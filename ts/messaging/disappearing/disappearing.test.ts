/*
 * Lets saved messages run through the whole path of expiry: the timer is set, the expired messages
 * are deleted, and `messagesGone` tells of them. The tests share one page, one conversation and
 * the state that the timer and the expiry clock keep in their modules. So a message left behind
 * can change which one expires next in a later test, and the network's time is forgotten after
 * each test. The table at the end saves nothing and only calculates the expiry of received
 * messages.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { attachmentFolder } from '../../data/attachment_folder';
import { Data } from '../../data/data';
import { NetworkTime } from '../../network/storage/network_time';
import { listen } from '../../shared/events';
import type { MessageAttributes } from '../../shared/message_records';
import { DURATION } from '../../util/constants';
import { share } from '../../util/testing/share';
import type { ConversationModel } from '../conversations/conversation';
import { markAllAsRead } from '../conversations/read_state';
import { ConvoHub } from '../conversations/registry';
import { UpdateMsgExpirySwarm } from '../jobs/message_expiry';
import { MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import { startConversations } from '../testing/start_conversations';
import {
  destroyExpiredMessages,
  initExpiringMessageListener,
  updateExpiringMessagesCheck,
} from './expiry_timer';
import { getMessageReadyToDisappear } from './ready_to_disappear';
import type { ExpireUpdate } from './rules';

const page = share(
  () => startConversations({ checkExpiringMessages: updateExpiringMessagesCheck }),
  'end',
);
let ben: ConversationModel;
const queueUpdate = vi.spyOn(UpdateMsgExpirySwarm, 'queueNewJobIfNeeded').mockResolvedValue();

beforeAll(async () => {
  ben = await ConvoHub.use().getOrCreateAndWait(await page.makeId(2), 'private');
  initExpiringMessageListener();
});
afterEach(() => {
  NetworkTime.reset();
  vi.clearAllMocks();
});

const write = (fields: Partial<MessageAttributes>) =>
  new MessageModel({ conversationId: ben.id, type: 'incoming', source: ben.id, ...fields });

async function saveExpiring(
  expires_at: number,
  fields: Partial<MessageAttributes> = {},
): Promise<MessageModel> {
  // Only `expires_at` decides when the message is deleted. The start and the timer just have to be
  // nonzero: added together, they would give a time in 1970.
  const message = write({ expires_at, expireTimer: 1, expirationStartTimestamp: 1, ...fields });
  await message.commit();
  return message;
}

const FILE = 'ab/picture';

const isStored = async ({ id }: MessageModel) => (await StoredMessages.getMessageById(id)) !== null;

function setClockAhead(ms: number): void {
  // The offset is how far the computer's clock is ahead, so the network's time becomes `Date.now()
  // - ms`.
  for (const node of ['a', 'b', 'c']) NetworkTime.setLatestTimestampOffset(ms, 'test', node);
}

test('deletes messages and their files when they expire', async () => {
  const gone: Array<{ id: string; at: number }> = [];
  const stop = listen('messagesGone', ({ messageIds = [] }) => {
    gone.push(...messageIds.map(id => ({ id, at: Date.now() })));
  });
  await attachmentFolder.writeFile(FILE, new Uint8Array(5));
  const withFile = { hasAttachments: 1, attachments: [{ path: FILE }] };
  const messages = [
    await saveExpiring(Date.now() + 300, withFile),
    await saveExpiring(Date.now() + 1800),
  ];
  await expect.poll(() => gone.map(({ id }) => id)).toEqual(messages.map(({ id }) => id));
  stop();
  for (const [index, message] of messages.entries()) {
    expect(await isStored(message)).toBe(false);
    expect(gone[index].at).toBeGreaterThanOrEqual(message.getExpiresAt()!);
  }
  expect(await attachmentFolder.hasFile(FILE)).toBe(false);
});

test("deletes no message too early if the clock is a day ahead, and none before the network's time is known", async () => {
  const message = await saveExpiring(Date.now() - DURATION.HOURS);
  // The network's time is now 24 hours behind the computer's, so a message that expired an hour
  // ago by `Date.now()` still has 23 hours left.
  setClockAhead(DURATION.DAYS);
  await destroyExpiredMessages();
  // From here the expiry clock goes on from the last known time, a day behind. If it fell back to
  // `Date.now()`, the message would be deleted.
  NetworkTime.reset();
  await destroyExpiredMessages();
  expect(await isStored(message)).toBe(true);
  setClockAhead(0);
  await expect.poll(() => isStored(message)).toBe(false);
});

test("changing the computer's clock deletes no messages, and a message that is read right afterwards gets its full timer", async () => {
  setClockAhead(0);
  const waiting = await saveExpiring(Date.now() + DURATION.HOURS);
  const timer = { expirationType: 'deleteAfterRead', expireTimer: 3600 } as const;
  const unread = write({ ...timer, unread: 1, sent_at: Date.now() });
  await unread.commit();

  const readRightClock = Date.now;
  const ahead = 26 * DURATION.HOURS;
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => readRightClock() + ahead);
  // By the computer's clock, `waiting` expired 25 hours ago, but the expiry clock advances with
  // `performance.now()`, which didn't jump.
  await destroyExpiredMessages();
  await markAllAsRead(ben);
  expect(NetworkTime.isKnown()).toBe(false);
  setClockAhead(ahead);
  // The timer of `unread` was started while the network's time was unknown. This call first moves
  // its start to the moment of reading, and only then looks for expired messages.
  await destroyExpiredMessages();
  clock.mockRestore();
  expect(await isStored(waiting)).toBe(true);
  const { expires_at } = (await StoredMessages.getMessageById(unread.id))!.attributes;
  expect(expires_at! / DURATION.MINUTES).toBeCloseTo(Date.now() / DURATION.MINUTES + 60, 0);
  // If `waiting` stayed, it would be the next to expire in the following test, and the delay there
  // would be an hour at most instead of the longest one.
  await Data.removeMessagesByIds([waiting.id, unread.id]);
});

test('retries a failed deletion after a pause, and never sets a longer timer than the browser supports', async () => {
  const remove = vi.spyOn(Data, 'removeMessagesByIds').mockRejectedValue(new Error('disk full'));
  const arm = vi.spyOn(globalThis, 'setTimeout');
  const message = await saveExpiring(Date.now());
  await expect.poll(() => remove.mock.calls.length).toBeGreaterThan(0);
  const findNextTry = () => arm.mock.calls.findLast(([run]) => run === destroyExpiredMessages)?.[1];
  // The message is already overdue, so without the pause the delay would be 0 and the deletion
  // would be tried again and again.
  await expect.poll(findNextTry).toBeGreaterThan(9 * DURATION.SECONDS);
  remove.mockRestore();
  await destroyExpiredMessages();
  expect(await isStored(message)).toBe(false);

  // The browser can't wait for 30 days: a timer with such a delay would fire at once.
  await saveExpiring(Date.now() + 30 * DURATION.DAYS);
  // 30 days are 2,592,000,000 ms, more than the limit of 2,147,483,647. When the shortened timer
  // fires, it finds nothing to delete and is set again.
  await expect.poll(findNextTry).toBe(2 ** 31 - 1);
  arm.mockRestore();
});

const HOUR = 3600;
const MS = 1000;
const now = Date.now();
const read = { unread: 0, sent_at: now - HOUR * MS };

// A running timer ends when the swarm deletes the message, but at the latest one full timer from
// now, so 300 hours become one. In the 14-day row the swarm's expiry is the end of its storage and
// not of the timer, so the message gets the full hour.
test.each<
  [
    string,
    Partial<MessageAttributes>,
    ExpireUpdate['expirationType'],
    number,
    number | undefined,
    number,
  ]
>([
  // The columns: a description, the attributes of the message, its type, when it expires in the swarm, when
  // it has to expire here, and how often its expiry in the swarm is updated. Times are in seconds from now.
  ['unread', { unread: 1 }, 'deleteAfterRead', HOUR / 2, undefined, 0],
  ['read on another device', read, 'deleteAfterRead', HOUR / 2, HOUR / 2, 0],
  [
    'read on another device just before the swarm deletes it after 14 days',
    { unread: 0, sent_at: now + (HOUR / 2) * MS - 14 * DURATION.DAYS },
    'deleteAfterRead',
    HOUR / 2,
    HOUR,
    0,
  ],
  ['read, but kept by the swarm', read, 'deleteAfterRead', 300 * HOUR, HOUR, 1],
  ['delete-after-send', { unread: 1 }, 'deleteAfterSend', HOUR / 2, HOUR / 2, 0],
  ['delete-after-send, kept for too long', { unread: 1 }, 'deleteAfterSend', 300 * HOUR, HOUR, 0],
])(
  'sets the expiry of a received message: %s',
  (_, fields, expirationType, swarmExpiry, expiry, updates) => {
    const now = NetworkTime.now();
    const message = getMessageReadyToDisappear(ben, write(fields), 0, {
      expirationType,
      expirationTimer: HOUR,
      messageExpirationFromRetrieve: now + swarmExpiry * MS,
    });
    const { expires_at, expirationStartTimestamp: start } = message.attributes;
    expect(message.attributes).toMatchObject({ expirationType, expireTimer: HOUR });
    if (expiry === undefined) expect(expires_at).toBeUndefined();
    else expect(expires_at).toBeCloseTo(now + expiry * MS, -3);
    // The start is calculated back from the expiry: with half of the hour left, it is half an hour
    // ago. Without an expiry, both are undefined.
    expect(start).toBe(expires_at && expires_at - HOUR * MS);
    expect(queueUpdate).toHaveBeenCalledTimes(updates);
  },
);
