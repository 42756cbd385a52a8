/*
 * Checks message models against the real queries and the conversation registry: batched render
 * updates, loading, saving, expiry and the status for the screens. Models come from `write`, which
 * builds them in memory, and reach the database only through `commit`. The saving tests read the
 * record back through `load`, which gives a separate model, so they see what was stored and not
 * just what the first object holds. All messages belong to the `friend` conversation, which has to
 * exist before the first test runs.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { Data } from '../../data/data';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { NetworkTime } from '../../network/storage/network_time';
import { listen } from '../../shared/events';
import type { MessageAttributes, MessageModelProps } from '../../shared/message_records';
import { share } from '../../util/testing/share';
import { ConvoHub } from '../conversations/registry';
import { startConversations } from '../testing/start_conversations';
import { MessageModel } from './message';
import { StoredMessages } from './stored_messages';

const page = share(startConversations, 'end');
/**
 * Filled in by `beforeAll`, so `write` only works inside a test. The table of statuses below
 * therefore holds plain fields and no models.
 */
let friend: string;

beforeAll(async () => {
  friend = await page.makeId(2);
  await ConvoHub.use().getOrCreateAndWait(friend, 'private');
});

/**
 * The given fields come last and replace the defaults, so `write({ type: 'incoming' })` gives a
 * received message.
 */
function write(fields: Partial<MessageAttributes> = {}) {
  return new MessageModel({ conversationId: friend, type: 'outgoing', sent_at: 7, ...fields });
}

/**
 * The cast hides that the result is null for a missing message, which the test of deleted messages
 * relies on.
 */
const load = async (id: string) => (await StoredMessages.getMessageById(id)) as MessageModel;

test('combines many changes into one event, with the newest state of each message', async () => {
  const news: MessageModelProps[][] = [];
  const end = listen('messagesChanged', changed => news.push(changed));
  // Has to come before the first dispatch, so that the timers of the render queue are fake ones.
  vi.useFakeTimers();
  const messages = [1, 2, 3].map(sentAt => write({ sent_at: sentAt }));
  for (const message of messages) message.dispatchMessageUpdate();
  messages[1].set({ body: 'newest' }).dispatchMessageUpdate();
  vi.advanceTimersByTime(600);
  vi.useRealTimers();
  end();
  // Four updates give two events: the first message alone, then the second and third together. The
  // second was queued twice but appears once, with its later text.
  expect(news.map(changed => changed.map(props => props.propsForMessage.text))).toEqual([
    [undefined],
    ['newest', undefined],
  ]);
});

test('loading a message that does not exist returns null or an empty list', async () => {
  expect(await StoredMessages.getMessageById('none')).toBeNull();
  expect(await StoredMessages.getMessagesById(['none'])).toEqual([]);
  const bySender = [{ source: 'a', timestamp: 1 }];
  expect(await StoredMessages.getMessagesBySenderAndSentAt(bySender)).toBeNull();
  const byConvo = [{ convoId: 'a', sentAt: 1 }];
  expect(await StoredMessages.getMessagesByConvoIdAndSentAt(byConvo)).toBeNull();
  expect(await StoredMessages.getLastMessageInConversation('none')).toBeNull();
});

test('if the same message was loaded twice and both copies are changed, saves the changes of both', async () => {
  const message = write({ body: 'hello' });
  await message.commit();
  const [uploading, reacted] = [await load(message.id), await load(message.id)];
  reacted.setReacts({ '👍': { count: 1, index: 0, senders: [friend], you: false } });
  await reacted.commit();
  // This copy was loaded before the reaction was saved. Its commit passes on just `sent`, `body`
  // and the id, so it can't overwrite `reacts`.
  uploading.set({ sent: true, body: undefined });
  await uploading.commit();
  const stored = (await load(message.id)).attributes;
  expect(stored).toMatchObject({ sent: 1, reacts: { '👍': { count: 1 } } });
  expect(stored.body).toBeUndefined();
  // The commit also brought the stored reaction into this older copy, without loading it again.
  expect(uploading.getReacts()).toHaveProperty('👍');
});

test('keeps changes that are made to a message while it is being saved', async () => {
  const message = write({ body: 'first' });
  // Not awaited on purpose: `commit` copies the record before it first waits, so this save holds
  // 'first' whatever is set afterwards.
  const commits = [message.commit()];
  message.set({ body: 'second' });
  commits.push(message.commit());
  message.set({ body: 'third', errors: 'e' });
  await Promise.all(commits);
  // The second save returns 'second', but `body` was marked as changed again after it began, so
  // the newer value stays.
  expect(message.get('body')).toBe('third');
  await message.commit();
  expect((await load(message.id)).attributes).toMatchObject({ body: 'third', errors: 'e' });
});

test('saving a deleted message does not restore it, and returns undefined', async () => {
  const message = write();
  await message.commit();
  await Data.removeMessage(message.id);
  message.set({ body: 'uploaded' });
  // The model still counts as stored, so this is an update. It finds no record for the id, and
  // nothing is inserted.
  expect(await message.commit()).toBeUndefined();
  expect(await load(message.id)).toBeNull();
});

test('messages expire by the time of the network, not by the clock of the computer', async () => {
  const start = NetworkTime.now();
  const message = write({ expireTimer: 60, expirationStartTimestamp: start });
  // The constructor has already set this: 60 seconds become 60,000 ms after the start.
  expect(message.getExpiresAt()).toBe(start + 60_000);
  expect(message.isExpired()).toBe(false);
  // An offset of -61,000 ms puts the network 61 seconds ahead, one second past the end of the
  // countdown.
  for (const node of ['a', 'b', 'c']) NetworkTime.setLatestTimestampOffset(-61_000, 'test', node);
  expect(message.isExpired()).toBe(true);
  NetworkTime.reset();
});

// Each row has a name, the fields, whether we send read receipts, and the expected status. The two
// rows with `read_by` differ only in the setting, and an error outranks `sent`.
test.each<[string, Partial<MessageAttributes>, boolean, string | undefined]>([
  ['being sent', {}, true, 'sending'],
  ['sent to one recipient', { sent_to: ['id'] }, true, 'sent'],
  ['read', { sent: true, read_by: ['id'] }, true, 'read'],
  ['read, but we send no receipts', { sent: true, read_by: ['id'] }, false, 'sent'],
  ['failed', { sent: true, errors: 'e' }, true, 'error'],
  ['received', { type: 'incoming' }, true, undefined],
  ['a call', { callNotificationType: 'started-call' }, true, undefined],
])('returns the status that the screens show: %s', async (_, fields, sendsReceipts, status) => {
  await Storage.put(SettingsKey.settingsReadReceipt, sendsReceipts);
  expect(write(fields).getPropsForMessage().status).toBe(status);
});
