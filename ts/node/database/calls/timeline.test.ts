/*
 * Tests which messages of a conversation are loaded, in which order, and how they are marked as
 * read. Most tests save a timeline in which the time of each message equals its position in the
 * list, so expected windows can be written as plain numbers. An extra message in another
 * conversation is saved with each timeline, and would show up in the results if a query forgot to
 * filter by conversation. The list of calls is tested in the same way.
 */
import { beforeEach, expect, test } from 'vitest';
import type { StoredMessage } from '../../../shared/sql_operations';
import { renew } from '../../../util/testing/share';
import { openTemplateDatabase } from '../../testing/template_database';
import { getCallLogEntries } from './call_log';
import { getMessageById } from './find_messages';
import * as readState from './read_state';
import { saveMessages } from './save_messages';
import { FRIEND, GROUP, getIds, makeMessage, OUR_ID, saveOurKeys } from './testing';
import * as timeline from './timeline';

renew(openTemplateDatabase, 'remove');

// Messages are compared with our id when they are saved, to detect mentions, so the keys have to
// be stored first.
beforeEach(saveOurKeys);

/** Saves messages that were sent at the times 0, 1, 2 … */
function saveTimeline(
  length: number,
  change: (number: number) => Partial<StoredMessage> = () => ({}),
) {
  const messages = Array.from({ length }, (_, number) =>
    makeMessage({ sent_at: number, ...change(number) }),
  );
  // The time 50 lies within the longer timelines, so a stray message would break the unbroken
  // sequence that `describeWindow` expects.
  saveMessages([...messages, makeMessage({ conversationId: GROUP, sent_at: 50 })]);
  return messages;
}

/** Returns the times of the first and the last loaded message. */
function describeWindow(messageId?: string) {
  const { messages } = timeline.getMessagesByConversation(FRIEND, { messageId });
  const times = messages.map(({ sent_at }) => sent_at);
  // Is 1 if the oldest message comes first and -1 if the newest does. The next line then checks
  // that no message is missing or repeated, so the first and last time describe the whole window.
  // This needs at least two messages.
  const step = Math.sign(times[1]! - times[0]!);
  expect(times).toEqual(times.map((_, index) => times[0]! + index * step));
  return `${times[0]} to ${times.at(-1)}`;
}

test('loads the messages around the given one, or the newest ones if all are read', () => {
  const messages = saveTimeline(200);
  // Without a target, the newest 60 messages come newest first. With one, they come oldest first:
  // up to 30 that end with the target, and up to 30 after it. For number 100 that is 71 to 100 and
  // 101 to 130, and for number 5 it is 0 to 35. An unknown id counts as no target.
  const cases: Array<[string | undefined, string]> = [
    [undefined, '199 to 140'],
    [messages[100].id, '71 to 130'],
    [messages[5].id, '0 to 35'],
    [messages[199].id, '170 to 199'],
    ['unknown', '199 to 140'],
  ];
  for (const [target, expected] of cases) expect(describeWindow(target)).toBe(expected);
  // The id exists, but in another conversation, so it must not bring in messages from there.
  expect(
    timeline.getMessagesByConversation(GROUP, { messageId: messages[100].id }).messages,
  ).toHaveLength(1);
});

test('loads the messages around the first unread one if no message is given', () => {
  // The first unread message is number 100, so the window is the same as with its id as the
  // target.
  const messages = saveTimeline(200, number => ({ unread: number >= 100 ? 1 : 0 }));
  expect(describeWindow()).toBe('71 to 130');
  expect(timeline.getMessagesByConversation(FRIEND)).toMatchObject({
    firstUnreadMessageId: messages[100].id,
    mostRecentMessageId: messages[199].id,
    oldestMessageId: messages[0].id,
    quotedMessages: [],
  });
});

test('loads small conversations completely, but not one with 70 messages', () => {
  // With 69 messages, the target only decides the direction. The 70th message, saved below, brings
  // back the limits: the newest 60 are 69 to 10, and around number 1 there are 0 to 31.
  const messages = saveTimeline(69);
  expect(describeWindow(messages[1].id)).toBe('0 to 68');
  expect(describeWindow()).toBe('68 to 0');
  saveMessages([makeMessage({ sent_at: 69 })]);
  expect(describeWindow()).toBe('69 to 10');
  expect(describeWindow(messages[1].id)).toBe('0 to 31');
  expect(timeline.getMessagesByConversation('empty').messages).toEqual([]);
});

test("sorts messages by the server's time, and those without it by when they were sent or received", () => {
  // The times that count are 1, 2 and 3. The zeros in the other fields would change the order if
  // the wrong field were used.
  const [received, sent, served] = [
    makeMessage({ received_at: 1 }),
    makeMessage({ received_at: 0, sent_at: 2 }),
    makeMessage({ received_at: 0, sent_at: 0, serverTimestamp: 3 }),
  ];
  // Saved in neither ascending nor descending order, so that the order of saving can't produce the
  // right result by chance.
  saveMessages([served, received, sent]);
  const newest = (limit: number) =>
    getIds(timeline.getLastMessagesByConversation({ conversationId: FRIEND, limit }));
  expect(newest(5)).toEqual(getIds([served, sent, received]));
  expect(newest(1)).toEqual([served.id]);
});

test('sorts messages that were sent at the same time by when they were received', () => {
  const [first, last, middle] = [1, 3, 2].map(received_at =>
    makeMessage({ sent_at: 5, received_at }),
  );
  // The message of the other conversation is later than all of these, but must not become the most
  // recent one.
  saveMessages([middle, last, first, makeMessage({ conversationId: GROUP, sent_at: 9 })]);
  expect(timeline.getMessagesByConversation(FRIEND)).toMatchObject({
    mostRecentMessageId: last.id,
    oldestMessageId: first.id,
  });
});

test('returns quoted messages together with those that quote them', () => {
  // The quoted time is a text here and has to match the number 0. The quote's author differs from
  // the `source` of the quoted message, which is still expected to be found.
  const [quoted, , quote] = saveTimeline(3, number => ({
    quote: number === 2 ? { author: OUR_ID, timestamp: '0' as never } : undefined,
  }));
  const window = timeline.getMessagesByConversation(FRIEND, { returnQuotes: true });
  expect(quote.quote).toBeDefined();
  expect(getIds(window.quotedMessages)).toEqual([quoted.id]);
});

test('lists media and files, and can leave out deleted messages', () => {
  // Each of the first three messages has one property, and the fourth has none.
  const [media, file, deleted, kept] = saveTimeline(4, number => ({
    hasVisualMediaAttachments: number === 0 ? 1 : 0,
    hasFileAttachments: number === 1 ? 1 : 0,
    isDeleted: number === 2 ? 2 : 0,
  }));
  const last = (skipMarkedAsDeleted: boolean) =>
    timeline.getLastMessagesByConversation({
      conversationId: FRIEND,
      limit: 2,
      skipMarkedAsDeleted,
    });
  expect(getIds(timeline.getMessagesWithVisualMediaAttachments(FRIEND, 9))).toEqual([media.id]);
  expect(getIds(timeline.getMessagesWithFileAttachments(FRIEND, 9))).toEqual([file.id]);
  expect(getIds(last(false))).toEqual(getIds([kept, deleted]));
  // Deleted messages are left out before the limit is applied, so the result still has two
  // entries.
  expect(getIds(last(true))).toEqual(getIds([kept, file]));
});

test('returns unread messages until they are marked as read', async () => {
  const messages = saveTimeline(250, number => ({
    unread: number === 0 ? 0 : 1,
    body: number === 7 ? `@${OUR_ID}` : 'text',
    expireTimer: number === 3 ? 60 : 0,
  }));
  // Only message 0 is read, hence 249 unread ones. Its time is 0, and the expected time of the
  // last read message is null.
  expect(readState.fetchConvoMemoryDetails(FRIEND)).toEqual({
    mentionedUs: true,
    unreadCount: 249,
    lastReadTimestampMessage: null,
  });
  expect(readState.getFirstUnreadMessageWithMention(FRIEND)).toBe(messages[7].id);
  // Unread messages come oldest first, so the limit of 3 gives the numbers 1 to 3.
  expect(getIds(readState.getUnreadByConversation(FRIEND, 3))).toEqual(
    getIds(messages.slice(1, 4)),
  );
  expect(getIds(readState.getUnreadDisappearingByConversation(FRIEND, 9))).toEqual([
    messages[3].id,
  ]);

  const sentTimes = await readState.markAllAsReadByConversationNoExpiration(FRIEND, true);
  // The order of the returned times is not fixed, so they are sorted by number before the
  // comparison.
  expect(sentTimes.toSorted((a, b) => a - b)).toEqual(
    messages.slice(1).map(({ sent_at }) => sent_at),
  );
  // The returned record must show the change as well, not just the count of unread messages.
  expect(getMessageById(messages[249].id)).toEqual({ ...messages[249], unread: 0 });
  // Our own later message does not change the time of the last read message.
  saveMessages([makeMessage({ sent_at: 300, type: 'outgoing' })]);
  expect(readState.fetchConvoMemoryDetails(FRIEND)).toEqual({
    mentionedUs: false,
    unreadCount: 0,
    lastReadTimestampMessage: 249,
  });
});

test('returns the list of calls, newest first', () => {
  const call = { callNotificationType: 'missed-call', callMedia: 'video' };
  // Only odd numbers are calls, which makes 150 of the 300 messages.
  const calls = saveTimeline(300, number => (number % 2 ? call : {})).filter(
    ({ sent_at }) => sent_at! % 2,
  );
  const [newest, older] = getCallLogEntries(5000);
  expect(newest).toEqual({
    id: calls.at(-1)!.id,
    conversationId: FRIEND,
    type: 'missed-call',
    media: 'video',
    at: 299,
  });
  expect(older.at).toBe(297);
  // A limit of 0 returns all 150 calls rather than none, and -1 returns a single one.
  const lengths = [5000, -1, 3, 0].map(limit => getCallLogEntries(limit).length);
  expect(lengths).toEqual([150, 1, 3, 150]);
});
