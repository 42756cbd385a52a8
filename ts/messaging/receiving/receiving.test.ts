/*
 * Sends messages from numbered test accounts to our swarm, polls them, and checks what ends up in
 * the database, the chats and the events. A test usually calls `page.write` for one message or
 * `page.send` for several, then `page.poll`, and reads the result with `readMessages` or
 * `readTexts`. The tests share one messenger and its database, so their order matters: the second
 * expects the text that the first has stored, and a later one counts the messages of its
 * predecessors. Network faults are cleared after every test, but chats and settings stay as a test
 * leaves them.
 */
import sortBy from 'lodash/sortBy.js';
import Long from 'long';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { PellamService } from '../../../protos';
import { Data } from '../../data/data';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { fillDatabase } from '../../data/testing/fill_database';
import { getSodiumRenderer } from '../../identity';
import { SnodePool } from '../../network/nodes/snode_pool';
import { listen } from '../../shared/events';
import type { PubkeyType } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { ContactsWrapperActions } from '../../webworker/wrappers/contacts';
import { MultiEncryptWrapperActions } from '../../webworker/wrappers/static_wrappers';
import { calls } from '../calls/call_engine';
import { uuidOf } from '../calls/signalling';
import { addCachedBlindedKey } from '../communities/blinded_ids';
import { getPossibleBlindedIds } from '../communities/blinded_matches';
import { addSingleIncomingMessage } from '../conversations/add_message';
import { BlockedNumberController } from '../conversations/blocked_contacts';
import { markAllAsRead } from '../conversations/read_state';
import { ConvoHub } from '../conversations/registry';
import { createGroup } from '../groups/create_group';
import { GroupSync } from '../jobs/group_sync';
import { RunJobResult } from '../jobs/job';
import { startJobRunners } from '../jobs/start_runners';
import { StoredMessages } from '../messages/stored_messages';
import { Notifications } from '../notifications/notifications';
import { sendMessageReaction } from '../reactions/send_reaction';
import { MessageSender } from '../sending/message_sender';
import { connectMessenger } from '../testing/connect_messenger';
import { hostileMessages, shownOfHostileMessages } from '../testing/hostile_messages';
import { innerHandleSwarmContentMessage } from './content/handle_content';
import { SwarmDecodedEnvelope } from './envelopes';
import { pollOnceForKey } from './polling/poll_key';
import { waitForReceiving } from './receiving_work';

const { EXPIRATION_TIMER_UPDATE } = PellamService.DataMessage.Flags;
const { DELETE_AFTER_READ, DELETE_AFTER_SEND } = PellamService.Content.ExpirationType;
/** The numbers of the test accounts. */
const [US, ALICE, BOB, CAROL, DAN] = [1, 2, 3, 4, 16];
const HOSTILE = 10;

let page: Awaited<ReturnType<typeof connectMessenger>>;
let alice: string;
let bob: string;
let carol: string;

beforeAll(async () => {
  page = await connectMessenger();
  [alice, bob, carol] = await Promise.all([ALICE, BOB, CAROL].map(page.makeId));
});
// Without this, a fault would also change the nodes' answers in the tests that follow.
afterEach(() => page.network.faults.clear());
afterAll(() => page.end());

/**
 * Sorts by the time of sending, so that tests can compare texts in that order. The sort is stable:
 * messages of the same millisecond keep the order in which the database returned them.
 */
async function readMessages(conversationId: string) {
  const { messages } = await StoredMessages.getMessagesByConversation(conversationId);
  return sortBy(messages, message => message.getSentAt());
}

async function readTexts(conversationId: string) {
  return (await readMessages(conversationId)).map(message => message.get('body'));
}

/**
 * Returns the hash of the last message that was fetched from each node of our swarm. The next polls continue
 * there.
 */
async function readCursors() {
  // Reads the cursors from the database and not from the cache in `swarmProgress`, so the result
  // is what a restart would find. Nodes without a cursor are left out, and a hash that several
  // nodes share counts once.
  const nodes = await SnodePool.getSwarmFor(page.us);
  const cursors = nodes.map(node => Data.getLastHashBySnode(page.us, node.pubkey_ed25519, 0));
  return new Set((await Promise.all(cursors)).filter(Boolean));
}

/** Blocks the chat's queue, so that no message is stored there, until the returned function is called. */
function holdQueue(conversationId: string): () => void {
  // The function passed to `new Promise` runs at once, so `goOn` is already the real `resolve`
  // when it is returned. The empty function is just a first value.
  let goOn = () => {};
  const held = new Promise<void>(resolve => {
    goOn = resolve;
  });
  // The job must not be awaited here: it ends only when the caller releases the queue, so waiting
  // for it would never end.
  void ConvoHub.use()
    .getOrThrow(conversationId)
    .queueJob(() => held);
  return goOn;
}

test('stores a received message once and reports it in a `messagesChanged` event', async () => {
  const told: unknown[] = [];
  const end = listen('messagesChanged', news => told.push(...news));
  const sentAt = await page.write(ALICE, { body: 'Hello', profile: { displayName: 'Alice' } });
  await page.poll();
  // The second poll must neither store the message again nor report it again.
  await page.poll();
  end();

  expect(await readTexts(alice)).toEqual(['Hello']);
  // `toMatchObject` also compares the lengths of arrays, so a second reported message would fail
  // here.
  expect(told).toMatchObject([
    { propsForMessage: { convoId: alice, sender: alice, text: 'Hello', timestamp: sentAt } },
  ]);
  const convo = ConvoHub.use().getOrThrow(alice);
  expect(convo.getRealVessaUsername()).toBe('Alice');
  expect(convo.isIncomingRequest()).toBe(true);
  // The chat is dated by when the message was sent, not by when it was polled.
  expect(convo.getActiveAt()).toBe(sentAt);
});

test('marks messages as fetched only after storing them, so that none is lost if the application ends in between', async () => {
  // Fetches what may be left from before, so that the cursors have no other reason to move during
  // this test.
  await page.poll();
  const before = await readCursors();
  const goOn = holdQueue(alice);
  await page.write(ALICE, { body: 'Are you there?' });
  await pollOnceForKey([page.us, 'private']);
  // The first poll holds the message's hash while the queue is blocked. The second one therefore
  // ignores the message, which would otherwise be queued twice.
  await pollOnceForKey([page.us, 'private']);
  const meanwhile = await readCursors();
  // The queue is released before the first check. If a check threw while it was held, Alice's chat
  // would stay blocked for the following tests.
  goOn();
  expect(meanwhile).toEqual(before);

  await page.poll();
  expect(await readCursors()).not.toEqual(before);
  expect(await readTexts(alice)).toEqual(['Hello', 'Are you there?']);
});

test('a message that can never be stored does not stop later messages from being fetched', async () => {
  const before = await readCursors();
  // The id is 2^63 − 1, far above 2^53 − 1, the largest integer up to which JavaScript numbers are
  // exact.
  const reaction = { id: Long.MAX_VALUE as never, author: alice, emoji: '👍', action: 0 };
  await page.send(ALICE, [{ dataMessage: { reaction } }]);
  await page.poll();
  // If the cursors stayed where they were, later polls would start from before this message again
  // and again.
  await expect.poll(readCursors).not.toEqual(before);
});

test('receives a message from another node if the first one returns it garbled', async () => {
  // Covers two kinds of bad items. `null` and the item without data fail the schema in
  // `retrieveItemWithNamespace`. The changed copies pass it, since `btoa` returns valid base64,
  // and fail only when they are decrypted. They keep their genuine hashes.
  const garble = ({ messages, ...rest }: { messages?: Array<{ data: string }> }) => ({
    ...rest,
    messages: messages && [
      null,
      { hash: 'noise' },
      ...messages.map(message => ({ ...message, data: btoa('noise') })),
    ],
  });
  await page.write(BOB, { body: 'one' });
  page.network.faults.add({ on: 'retrieve', change: garble });
  await page.poll();
  // Garbled data must not even create a chat with the sender.
  expect(ConvoHub.use().get(bob)).toBeUndefined();
  page.network.faults.clear();
  await page.write(BOB, { body: 'two' });
  for (let polls = 0; polls < 10; polls++) await page.poll();
  // The text "one" can arrive only if its hash was not recorded as seen when the garbled copy
  // failed, because polls filter known messages by hash.
  expect(await readTexts(bob)).toEqual(['one', 'two']);
});

test('no node can make a disappearing message expire before its timer has run', async () => {
  // An expiration of 1 is one millisecond after the start of 1970, so each item claims to have
  // expired long ago.
  const claimExpired = ({ messages, ...rest }: { messages?: object[] }) => ({
    ...rest,
    messages: messages?.map(message => ({ ...message, expiration: 1 })),
  });
  page.network.faults.add({ on: 'retrieve', change: claimExpired });
  const timer = { expirationType: DELETE_AFTER_SEND, expirationTimer: 60 };
  const [sentAt] = await page.send(ALICE, [{ dataMessage: { body: 'for a minute' }, ...timer }]);
  await page.poll();
  // The timer is in seconds and the time of sending in milliseconds: 60 seconds add 60,000. The
  // node's claim of 1 has no influence.
  expect((await readMessages(alice)).at(-1)?.getExpiresAt()).toBe(sentAt + 60_000);
});

test('drops messages that are invalid, repeated or from blocked people, and stores the others', async () => {
  const text = (body: string) => ({ dataMessage: { body } });
  const attachments = Array.from({ length: 33 }, () => ({ url: 'http://files/1' }));
  const nobody = await page.makeId(13);
  await BlockedNumberController.block(await page.makeId(9));
  await page.send(9, [text('from somebody blocked')]);
  // Stores three bytes that are no envelope, to show that they do not stop the messages behind
  // them.
  page.store(Uint8Array.of(1, 2, 3));
  const sentAt = Date.now();
  // Mixes messages to be dropped with valid ones in a single batch, and puts a valid one last, so
  // that an error at any earlier message would show as a missing "last".
  await page.send(CAROL, [
    { ...text('with another time in it'), sigTimestamp: 5 },
    { dataMessage: { body: 'for somebody else', syncTarget: nobody } },
    { dataMessage: { body: 'with unknown flags', flags: 4 } },
    { dataMessage: { body: 'with too many files', attachments } },
    { dataMessage: { profile: { displayName: 'Carol' } } },
    { dataMessage: { body: 'data:application/x-dudizuz-status;base64,AA' } },
    { ...text('sent twice'), sentAt },
    { ...text('sent twice'), sentAt },
    text('last'),
  ]);
  await page.poll();
  // The two copies of "sent twice" have the same text and the same time, and count as one message.
  expect(await readTexts(carol)).toEqual(['sent twice', 'last']);
  // The message that has nothing but a profile adds no text to the chat, yet its name is used.
  expect(ConvoHub.use().get(carol)?.getRealVessaUsername()).toBe('Carol');
  // Carol's message names a `syncTarget`, which counts only in copies from our own devices. It
  // must not open a chat with that person.
  expect(ConvoHub.use().get(nobody)).toBeUndefined();
  // Counts what the tests have stored so far: three messages from Alice ("Hello", "Are you
  // there?", "for a minute"), two from Bob and two from Carol, which makes 7. An extra row in some
  // other chat would show up here.
  expect(await Data.getMessageCount()).toBe(7);
});

test('stores hundreds of waiting messages once and in order, even if decrypting fails half-way', async () => {
  const conversationId = await page.makeId(21);
  const readAll = async () => {
    // The limit of 1000 lies well above the 250 messages, so surplus copies would be returned as
    // well and fail the comparison.
    const newestFirst = { conversationId, limit: 1000, skipTimerInit: true };
    const messages = await StoredMessages.getLastMessagesByConversation(newestFirst);
    return messages.map(message => message.get('body')).reverse();
  };
  const texts = Array.from({ length: 250 }, (_, index) => `Text ${index}`);
  await page.send(
    21,
    texts.map(body => ({ dataMessage: { body } })),
  );
  // Keeps the real function before `spyOn` replaces the property. The first call then decrypts as
  // usual, the second one rejects, and later calls reach the real function again.
  const { decryptFor1o1 } = MultiEncryptWrapperActions;
  const decrypt = vi.spyOn(MultiEncryptWrapperActions, 'decryptFor1o1');
  decrypt.mockImplementationOnce(decryptFor1o1).mockRejectedValueOnce(new Error('ended'));
  await page.poll();
  decrypt.mockRestore();
  const atFirst = await readAll();
  // Without this check, an empty chat would pass the next one, because `texts.slice(0, 0)` is
  // empty too.
  expect(atFirst.length).toBeGreaterThan(0);
  // What was stored before the failure has to be an unbroken beginning of the list. A gap would
  // mean that a later message had overtaken a lost one.
  expect(atFirst).toEqual(texts.slice(0, atFirst.length));

  await page.poll();
  // The next poll adds the rest without repeating the part that was stored already.
  expect(await readAll()).toEqual(texts);
});

test('stores a message only once even if it was sent twice, and does not mark late messages as read', async () => {
  const chat = await page.makeId(20);
  // The chat is read up to a message from 30 minutes ago. The messages below are dated an hour
  // before that, so they are 90 minutes old and arrive late.
  const lastRead = Date.now() - 30 * DURATION.MINUTES;
  await page.send(20, [{ dataMessage: { body: 'read' }, sentAt: lastRead }]);
  await page.poll();
  await markAllAsRead(ConvoHub.use().getOrThrow(chat));

  const sentAt = lastRead - DURATION.HOURS;
  const file = { fileName: 'list.txt', size: 5, contentType: 'text/plain' };
  // Sends messages that share one timestamp and differ in their text or in the address of their
  // file.
  const send = (body: string, url: string) =>
    page.send(20, [{ dataMessage: { body, attachments: [{ ...file, url }] }, sentAt }]);
  await send('groceries', 'http://files/1');
  await page.poll();
  // The same text at the same time is a repetition, although its file now has another address. The
  // next message has the same time but another text, so it has to be kept.
  await send('groceries', 'http://files/2');
  await send('from another device in the same millisecond', 'http://files/3');
  await page.poll();
  // The copy of our own message has the same timestamp too. It must be stored beside the others,
  // but not count as unread.
  const ours = { body: 'our own', syncTarget: chat };
  const timer = { expirationType: DELETE_AFTER_READ, expirationTimer: 60 };
  await page.send(US, [{ dataMessage: ours, ...timer, sentAt }]);
  await page.poll();
  expect(await readTexts(chat)).toContain('our own');
  // The late messages are older than the last one read, yet they stay unread, because nobody has
  // seen them.
  const unread = (await readMessages(chat)).filter(message => message.isUnread());
  expect(unread.map(message => message.get('body')).sort()).toEqual([
    'from another device in the same millisecond',
    'groceries',
  ]);
});

test('drops messages from before a chat was deleted or hidden on another device, and those sent after a contact was blocked', async () => {
  const minuteAgo = Date.now() - DURATION.MINUTES;
  // `late` was both sent and stored by the swarm a minute ago, so it is older than the
  // configuration, whose timestamp is set below.
  const late = { dataMessage: { body: 'before' }, sentAt: minuteAgo, storedAt: minuteAgo };
  const [deleted, hidden, blocked] = await Promise.all([5, 11, 12].map(page.makeId));
  // Setting the contact and then erasing it leaves a configuration that no longer lists the
  // person, as after a deletion on another device.
  await ContactsWrapperActions.set({ id: deleted, approved: true });
  await ContactsWrapperActions.erase(deleted);
  await ContactsWrapperActions.set({ id: hidden, approved: true, priority: -1 });
  await ContactsWrapperActions.set({ id: blocked, blocked: true });
  await BlockedNumberController.block(blocked);
  // Dates the configuration of the contacts 10 seconds ahead, which makes it newer than the
  // messages from a minute ago.
  await Storage.put(SettingsKey.latestUserContactsEnvelopeTimestamp, Date.now() + 10_000);

  for (const author of [5, 11, 12]) {
    await page.send(author, [late, { dataMessage: { body: 'after' } }]);
  }
  // The copies differ by one millisecond each, so that none can be taken for a repetition of
  // another.
  const copies = [deleted, hidden].map((syncTarget, index) => ({
    ...late,
    sentAt: minuteAgo + index,
    dataMessage: { body: 'ours', syncTarget },
  }));
  // This copy reaches our swarm only after the chat was hidden.
  const delayed = { ...copies[1], sentAt: minuteAgo + 2, storedAt: Date.now() };
  await page.send(US, [...copies, delayed]);
  await page.poll();
  // The setting would otherwise affect the messages of the tests that follow.
  await Storage.remove(SettingsKey.latestUserContactsEnvelopeTimestamp);
  // The blocked contact is the opposite case: what they sent before they were blocked is stored,
  // and the later message is dropped. None of our own copies appears, not even the one that
  // reached the swarm late.
  expect(await Promise.all([deleted, hidden, blocked].map(readTexts))).toEqual([
    ['after'],
    ['after'],
    ['before'],
  ]);
});

test('if another device has unblocked a contact, stores their new messages, even those that arrived while the contact was still blocked here', async () => {
  const blocked = await page.makeId(31);
  await ContactsWrapperActions.set({ id: blocked, blocked: true });
  await BlockedNumberController.block(blocked);
  // The other device has already changed our configuration, but that is not yet applied here.
  await ContactsWrapperActions.set({ id: blocked, blocked: false });
  const minuteAgo = Date.now() - DURATION.MINUTES;
  // The first message reached the swarm before the contact was unblocked in the configuration. The
  // second is dated two seconds ahead, so it clearly comes after that change.
  await page.send(31, [
    { dataMessage: { body: 'while blocked' }, sentAt: minuteAgo, storedAt: minuteAgo },
    { dataMessage: { body: 'since then' }, storedAt: Date.now() + 2 * DURATION.SECONDS },
  ]);
  await page.poll();
  // Nothing is stored while the contact is still blocked here. The poll must not mark the second
  // message as fetched for good, however, since the next poll has to bring it.
  expect(await readTexts(blocked)).toEqual([]);
  await BlockedNumberController.unblockAll([blocked]);
  await page.poll();
  // The message from the time of the block stays dropped, even though the contact is no longer
  // blocked.
  expect(await readTexts(blocked)).toEqual(['since then']);
});

test('orders messages without a date, or with one in the future, by the time when the swarm received them', async () => {
  const chat = await page.makeId(8);
  const convo = await ConvoHub.use().getOrCreateAndWait(chat, 'private');
  const yearAhead = Date.now() + 365 * DURATION.DAYS;
  const minuteAgo = Date.now() - DURATION.MINUTES;
  // Two items claim to be from next year and one has the date 0. Just "from before" has a
  // plausible date, a minute ago.
  await page.send(8, [
    { dataMessage: { body: 'from next year' }, sentAt: yearAhead },
    { dataMessage: { body: 'undated' }, sentAt: 0 },
    { dataMessage: { body: 'from before' }, sentAt: minuteAgo },
    { dataExtractionNotification: { type: 1 }, sentAt: yearAhead },
  ]);
  await page.poll();
  await markAllAsRead(convo);
  await page.write(8, { body: 'from later' });
  await page.poll();

  const messages = (await StoredMessages.getMessagesByConversation(chat)).messages;
  // The notification about a data extraction has no text, so `flatMap` leaves it out.
  const texts = messages.flatMap(message => message.get('body') ?? []);
  // Three texts come from the first poll and one from the second. "from before" is first, because
  // the others are placed at their arrival. "from later" is last: a message from next year must
  // not stay below it.
  expect([texts.length, texts[0], texts.at(-1)]).toEqual([4, 'from before', 'from later']);
  // Just "from later" is unread. Had the date from next year been used as the point up to which
  // the chat is read, this message would count as read too.
  expect(messages.filter(message => message.isUnread())).toHaveLength(1);
  expect(convo.getActiveAt()).toBeLessThanOrEqual(Date.now());
  // The chat was used while the computer's clock was a year ahead.
  convo.setActiveAt(yearAhead);
  // A new message has to replace the date in the future, or the chat would stay at the top of the
  // list for a year.
  await page.write(8, { body: 'after the clock was corrected' });
  await page.poll();
  expect(convo.getActiveAt()).toBeLessThanOrEqual(Date.now());
  // The original date is still stored, since replies and deletions refer to it.
  expect(await StoredMessages.getMessagesBySentAt(yearAhead)).toHaveLength(1);
});

test('shortens or drops texts, names and files with which a hostile sender could make the window unusable', async () => {
  await page.send(HOSTILE, hostileMessages);
  await page.poll();
  const chat = await page.makeId(HOSTILE);
  const texts = await readTexts(chat);
  // Compares just the first 20 characters, which are enough to recognize a text.
  expect(texts.map(text => text?.slice(0, 20))).toEqual(shownOfHostileMessages);
  for (const message of await readMessages(chat)) {
    // The text is left out of the measurement, so the limit of 4000 characters applies to the
    // remaining fields, such as names and files.
    const { body, ...others } = message.attributes;
    expect(JSON.stringify(others).length).toBeLessThan(4000);
    expect(message.getNotificationText()).not.toBe('');
  }
  const name = ConvoHub.use().getOrThrow(chat).getRealVessaUsername();
  // The name is cut to 24 repetitions of four characters, which are 96 characters.
  expect(name).toBe('gpj.'.repeat(24));
});

test('only the author can delete a message for everyone, even if message and deletion arrive together', async () => {
  const [first, second] = [Date.now(), Date.now() + 1];
  // Holds back Alice's queue, so that the messages and the deletions are all waiting before the
  // first of them is stored.
  const goOn = holdQueue(alice);
  await page.send(ALICE, [
    { dataMessage: { body: 'a slip' }, sentAt: first },
    { dataMessage: { body: 'to stay' }, sentAt: second },
    { unsendRequest: { timestamp: first, author: alice } },
  ]);
  // Bob tries two ways to delete Alice's second message: he names her as its author, and he names
  // himself. Neither may work.
  await page.send(BOB, [
    { unsendRequest: { timestamp: second, author: alice } },
    { unsendRequest: { timestamp: second, author: bob } },
  ]);
  await pollOnceForKey([page.us, 'private']);
  goOn();
  await waitForReceiving();
  // The two messages are the newest in the chat by their time of sending, so they are the last
  // two.
  const [slip, other] = (await readMessages(alice)).slice(-2);
  // The deleted message stays in the chat as an unread entry without a text.
  expect([slip.get('body'), slip.isMarkedAsDeleted(), slip.isUnread()]).toEqual(['', true, true]);
  expect([other.get('body'), other.isMarkedAsDeleted()]).toEqual(['to stay', false]);
});

test('deletes a message or adds a reaction to it, even if a node with a wrong clock dates the request before the message', async () => {
  const now = Date.now();
  // The requests are dated five seconds before the messages. Polls sort items by the time when
  // they were stored, so the deletion and the reaction are handled before their targets exist.
  const before = now - 5000;
  const [slip, joke] = [now, now + 1];
  const reaction = { id: joke, author: alice, emoji: '😂', action: 0 };
  await page.send(ALICE, [
    { unsendRequest: { timestamp: slip, author: alice }, storedAt: before },
    { dataMessage: { reaction }, storedAt: before },
    { dataMessage: { body: 'a slip' }, sentAt: slip },
    { dataMessage: { body: 'a joke' }, sentAt: joke },
  ]);
  await page.poll();
  // Leaves out what earlier tests have stored in this chat.
  const found = (await readMessages(alice)).filter(message => message.getSentAt()! >= now);
  // The early deletion has to take effect once "a slip" arrives, and the early reaction has to
  // appear on "a joke".
  expect(found.map(message => [message.get('body'), message.getReacts()])).toEqual([
    ['', undefined],
    ['a joke', { '😂': expect.objectContaining({ senders: [alice] }) }],
  ]);
});

test('polling does not restore a reaction that we have removed, but shows it if another device of ours adds it again', async () => {
  const dan = await page.makeId(DAN);
  const sentAt = await page.write(DAN, { body: 'We won!' });
  await page.poll();
  await ConvoHub.use().getOrThrow(dan).setIsApproved(true);
  const [{ id }] = await readMessages(dan);
  const readReacts = async () =>
    Object.keys((await StoredMessages.getMessageById(id))?.getReacts() ?? {});
  // The nodes store the reaction, but their answers get lost.
  const sending = vi.spyOn(MessageSender, 'sendSingleMessage');
  // The nodes do keep the reaction, but return an empty answer, so that sending counts as failed
  // here. Later polls can therefore bring back a reaction that we believe was not sent.
  page.network.faults.add({ on: 'store', change: () => ({}) });
  await sendMessageReaction(id, '🎉');
  const failures = [{ type: 'rejected' }, { type: 'rejected' }];
  // Waits until both attempts to send have failed. If the fault were removed earlier, one of them
  // might still succeed.
  await expect.poll(() => sending.mock.settledResults).toMatchObject(failures);
  sending.mockRestore();
  page.network.faults.clear();
  // The same emoji a second time takes the reaction away again.
  await sendMessageReaction(id, '🎉');
  // Waits until nothing is left to send, so that the poll happens after the removal has gone out.
  await expect.poll(() => Storage.get(SettingsKey.pendingMessages)).toBe('[]');
  await page.poll();
  expect(await readReacts()).toEqual([]);

  // This is a new reaction from another of our devices, not the old copy, so it has to be shown.
  // `author` is the writer of the message that it refers to.
  const reaction = { id: sentAt, author: dan, emoji: '🎉', action: 0 };
  await page.write(US, { reaction, syncTarget: dan });
  await page.poll();
  expect(await readReacts()).toEqual(['🎉']);
});

test('after a message was deleted for everyone, still stores another one that was sent in the same millisecond', async () => {
  const sentAt = Date.now() - DURATION.MINUTES;
  const slip = { dataMessage: { body: 'deleted at once' }, sentAt };
  // The message and its deletion arrive in the same poll.
  await page.send(ALICE, [slip, { unsendRequest: { timestamp: sentAt, author: alice } }]);
  await page.poll();
  // Sends the deleted message once more, together with another one of the same time. A check by
  // time alone would drop both, and no check at all would bring back the deleted text.
  await page.send(ALICE, [slip, { dataMessage: { body: 'from their phone' }, sentAt }]);
  await page.poll();
  const found = (await readMessages(alice)).filter(message => message.getSentAt() === sentAt);
  // The empty text belongs to the deleted message. A third entry would mean that it was stored
  // again.
  expect(found.map(message => message.get('body')).sort()).toEqual(['', 'from their phone']);
});

test('if another device of ours deletes a message for everyone, keeps a notice from the same millisecond', async () => {
  const sentAt = Date.now() - DURATION.MINUTES;
  const timer = { expirationType: DELETE_AFTER_SEND, expirationTimer: 3600 };
  // Sends a text and a change of the timer with the same timestamp, as if both came from another
  // device of ours. The deletion names just a time and an author, which fit both.
  await page.send(
    US,
    [{ body: 'a slip' }, { flags: EXPIRATION_TIMER_UPDATE }].map(message => ({
      dataMessage: { ...message, syncTarget: bob },
      ...timer,
      sentAt,
    })),
  );
  await page.send(US, [{ unsendRequest: { timestamp: sentAt, author: page.us } }]);
  await page.poll();
  const found = (await readMessages(bob)).filter(message => message.getSentAt() === sentAt);
  const left = found.map(message =>
    message.isExpirationTimerUpdate() ? 'the notice' : message.get('body'),
  );
  // The text is emptied, while the notice about the timer stays as it was.
  expect(left.sort()).toEqual(['', 'the notice']);
});

test('shows what another device of ours has sent, and deletes what it has deleted, except in a hidden note-to-self', async () => {
  // Hide note-to-self by a change that is newer than the messages below.
  await (await ConvoHub.use().getOrCreateAndWait(page.us, 'private')).setHidden();
  // The timestamp is an hour ahead, so the profile that hides note-to-self is newer than every
  // message of this test.
  await Storage.put(SettingsKey.latestUserProfileEnvelopeTimestamp, Date.now() + DURATION.HOURS);
  const slip = Date.now();
  // Three of the items concern Bob's chat, one of them a deletion. The last has no `syncTarget`,
  // so it belongs to note-to-self.
  await page.send(US, [
    { dataMessage: { body: 'a slip', syncTarget: bob }, sentAt: slip },
    { unsendRequest: { timestamp: slip, author: page.us } },
    {
      dataMessage: { body: 'from my phone', syncTarget: bob },
      expirationType: DELETE_AFTER_READ,
      expirationTimer: 60,
    },
    { dataMessage: { body: 'to myself' } },
  ]);
  await page.poll();
  await Storage.remove(SettingsKey.latestUserProfileEnvelopeTimestamp);
  const message = (await readMessages(bob)).at(-1)!;
  const startedAt = message.getExpirationStartTimestamp() ?? 0;
  // A message of ours counts as read from the start. Its timer, which starts on reading, therefore
  // already runs and ends 60 seconds after its start.
  expect(message.attributes).toMatchObject({
    body: 'from my phone',
    type: 'outgoing',
    source: page.us,
    sent: 1,
    unread: 0,
    expires_at: startedAt + 60_000,
  });
  // Needed because a missing start was replaced with 0 above, which would make the expected expiry
  // 60,000 and hide that the timer never started.
  expect(startedAt).toBeGreaterThan(0);
  expect(await readTexts(bob)).not.toContain('a slip');
  expect(await readTexts(page.us)).toEqual([]);
});

test('announces each message request once, even if several messages arrive together', async () => {
  // Replaces the function, so that the test shows no real notifications and can read what they
  // would say.
  const notified = vi.spyOn(Notifications, 'addNotification').mockReturnValue();
  const announced = vi.fn();
  const end = listen('messageRequestArrived', announced);
  const write = (body: string) => ({ dataMessage: { body } });
  await page.send(15, [write('Hello?'), write('Hello??')]);
  const caller = await page.makeId(14);
  // Stores a missed call in the chat before the first text. The chat is then no longer empty, but
  // the request still has to be announced when the text comes.
  await addSingleIncomingMessage(await ConvoHub.use().getOrCreateAndWait(caller, 'private'), {
    callNotificationType: 'missed-call',
    source: caller,
    sent_at: 1,
  });
  await page.send(14, [write('Buy!')]);
  await page.poll();
  await page.send(15, [write('Hello???')]);
  await page.poll();
  end();
  // One announcement is for account 15, whose first two texts arrive together, and one for account
  // 14. The third text of account 15 belongs to a known request and adds none.
  expect(announced).toHaveBeenCalledTimes(2);
  // The notification shows neither the name nor the text of the stranger.
  expect(notified.mock.calls.map(([{ title, message }]) => [title, message])).toEqual([
    ['', 'You have a new message request'],
    ['', 'You have a new message request'],
  ]);
  notified.mockRestore();
});

test('a reply loads the quoted message, even if both arrive in the same poll or the reply arrives first', async () => {
  const quoted = vi.fn();
  const end = listen('quotedMessageLoaded', quoted);
  const sentAt = Date.now();
  const first = { dataMessage: { body: 'to be quoted' }, sentAt };
  // A quote refers to its message by the time of sending and the author.
  const reply = (id: number) => ({
    dataMessage: { body: 'the answer', quote: { id, author: bob } },
  });
  // The quoted message and the reply arrive in the same poll, so the quoted one may not be stored
  // yet when the reply is handled.
  await page.send(BOB, [first, reply(sentAt)]);
  await page.poll();
  expect(quoted).toHaveBeenCalledOnce();
  // Gives the second quoted message another time, so that the reply cannot find the first one.
  const later = sentAt + 1000;
  // The reply arrives alone. Its quote points to a message that does not exist here until the
  // following poll.
  await page.send(BOB, [reply(later)]);
  await page.poll();
  await page.send(BOB, [{ dataMessage: { body: 'late' }, sentAt: later }]);
  await page.poll();
  end();
  // The event for the second reply can come only after the missing message has arrived, and has to
  // carry its text.
  expect(quoted.mock.lastCall).toMatchObject([{ propsForMessage: { text: 'late' } }]);
});

test("stores the author's name from messages that are only about a group, such as the answer to an invitation", async () => {
  const profile = { displayName: 'Ivie' };
  const groupUpdateMessage = { inviteResponse: { isApproved: true } };
  // The message has no text, so there is nothing to show in a chat, but the profile in it still
  // has to be read.
  await page.write(33, { profile, groupUpdateMessage });
  await page.poll();
  const stranger = ConvoHub.use().getOrThrow(await page.makeId(33));
  expect(stranger.getRealVessaUsername()).toBe('Ivie');
});

test('our message request counts as accepted when the other person replies or accepts it, and the chat shows a single notice about it', async () => {
  // The first person just replies. The second accepts explicitly and also sends a profile.
  for (const [number, content] of [
    [6, { dataMessage: { body: 'Hi' } }],
    [7, { messageRequestResponse: { isApproved: true, profile: { displayName: 'Greta' } } }],
  ] as const) {
    const id = await page.makeId(number);
    const convo = await ConvoHub.use().getOrCreateAndWait(id, 'private');
    await convo.setIsApproved(true);
    // Gives the chat a date, as if it had been used before, so that it counts as a request of
    // ours.
    convo.setActiveAt(1);
    expect(convo.isOutgoingRequest()).toBe(true);
    // An acceptance follows in both cases. The first person thus accepts by a reply and again by
    // an answer, the second by two answers, and both chats must still show one notice.
    await page.send(number, [content, { messageRequestResponse: { isApproved: true } }]);
    await page.poll();
    expect(convo.didApproveMe()).toBe(true);
    const notices = (await readMessages(id)).filter(message => message.isMessageRequestResponse());
    expect(notices).toHaveLength(1);
  }
});

test('does not say that a request was accepted if we have never written to the person', async () => {
  const answer = { messageRequestResponse: { isApproved: true } };
  // The two people differ in whether a chat with them is already open here. We have approved
  // neither.
  const [opened, unknown] = [await page.makeId(41), await page.makeId(42)];
  // The user has only opened this chat.
  (await ConvoHub.use().getOrCreateAndWait(opened, 'private')).setActiveAt(1);
  await page.send(41, [answer, { dataMessage: { body: 'Hi' } }]);
  await page.send(42, [answer]);
  await page.poll();
  // The answer leaves no notice, so the text is the sole message.
  expect((await readMessages(opened)).map(message => message.get('body'))).toEqual(['Hi']);
  // An answer to a request that we never made does not turn the chat into an accepted one: it is
  // still a request from the other person.
  expect(ConvoHub.use().get(opened)?.isIncomingRequest()).toBe(true);
  expect(await readMessages(unknown)).toEqual([]);
  // An answer alone is no message to us, so it does not make a request either.
  expect(ConvoHub.use().get(unknown)?.isIncomingRequest()).toBe(false);
});

test('if the other person changes the timer of their disappearing messages, says so in the chat and keeps our own timer', async () => {
  const notified = vi.spyOn(Notifications, 'addNotification').mockReturnValue();
  await (await ConvoHub.use().getOrCreateAndWait(bob, 'private')).setIsApproved(true);
  // The notice carries a text that must not be shown. The ordinary message behind it gives the
  // notification something to report.
  await page.send(BOB, [
    {
      dataMessage: { flags: EXPIRATION_TIMER_UPDATE, body: 'not shown' },
      expirationType: DELETE_AFTER_READ,
      expirationTimer: 3600,
    },
    { dataMessage: { body: 'This will disappear' } },
  ]);
  await page.poll();
  // The last notification is about the text, not about the change of the timer.
  expect(notified.mock.lastCall?.[0].message).toBe('This will disappear');
  notified.mockRestore();
  // Looks for the newest message without a text. If the notice had kept its text, another message
  // would be found, and the check of the timer would fail.
  const notice = (await readMessages(bob)).findLast(message => !message.get('body'))!;
  expect(notice.get('body')).toBeFalsy();
  expect(notice.getExpirationTimerUpdate()).toMatchObject({
    expirationType: 'deleteAfterRead',
    expireTimer: 3600,
    source: bob,
  });
  // The other person's timer of an hour applies to what they send. Ours was never set and must
  // stay so.
  expect(ConvoHub.use().getOrThrow(bob).getExpireTimer()).toBeFalsy();
});

test('a changed timer that arrives late does not move its chat up in the list', async () => {
  const sentAt = Date.now() - DURATION.HOURS;
  const timer = { expirationType: DELETE_AFTER_READ, expirationTimer: 86_400 };
  // Both items are an hour old, by the time of sending and by the time of storing. The change of
  // the timer comes 5 milliseconds after the text.
  await page.send(22, [
    { dataMessage: { body: 'an hour ago' }, sentAt, storedAt: sentAt },
    {
      ...{ dataMessage: { flags: EXPIRATION_TIMER_UPDATE }, ...timer },
      ...{ sentAt: sentAt + 5, storedAt: sentAt + 5 },
    },
  ]);
  await page.poll();
  const convo = ConvoHub.use().getOrThrow(await page.makeId(22));
  // With the text sent at T and the notice at T + 5, the chat is dated T + 4, one millisecond
  // before the notice. The time of the poll, an hour later, is not used.
  expect(convo.getActiveAt()).toBe(sentAt + 4);
});

test('loses no message that arrives while the database is full, neither from contacts nor from strangers', async () => {
  const text = 'long '.repeat(500);
  const stranger = await page.makeId(23);
  // From here on the database has no room, until the returned function frees it again.
  const freePages = fillDatabase();
  // Alice already has a chat here. Account 23 has none, so the chat itself has to be stored as
  // well.
  for (const author of [ALICE, 23]) await page.write(author, { body: text });
  // Polls many times while nothing can be saved. If one of these polls recorded the texts as
  // fetched, the polls after the space is freed would not bring them.
  for (let polls = 0; polls < 12; polls++) await page.poll();
  freePages();
  for (const id of [alice, stranger]) {
    const readLast = async () => {
      await page.poll();
      return (await readTexts(id)).at(-1);
    };
    // Repeats the poll until the text appears, because the first one after the failure need not
    // bring it.
    await expect.poll(readLast).toBe(text);
  }
});

test('stores a message even if the chats with its author could not be merged, and merges them at the next one', async () => {
  const author = await page.makeId(43);
  const serverPublicKey = 'b'.repeat(64);
  const ours = `15${'c'.repeat(64)}`;
  // Stores which blinded id is ours on this server.
  await addCachedBlindedKey({ blindedId: ours, serverPublicKey, realVessaId: page.us });
  // Derives the ids that the author can have in the community, and uses the first one for a second
  // chat with the same person.
  const [blindedId] = getPossibleBlindedIds(author, serverPublicKey, await getSodiumRenderer());
  const member = await ConvoHub.use().getOrCreateAndWait(blindedId, 'private');
  member.setActiveAt(1);
  // Makes just the next save fail, which disturbs the merging at "Hi". At the second message,
  // saving works again.
  vi.spyOn(Storage, 'put').mockRejectedValueOnce(new Error('database is locked'));
  for (const body of ['Hi', 'Are you there?']) {
    await page.write(43, { body });
    await page.poll();
  }
  // The failed merge must not cost the first message.
  expect(await readTexts(author)).toEqual(['Hi', 'Are you there?']);
  // After the merge, the chat under the blinded id is no longer active, since the one under the
  // author's real id takes its place.
  expect(member.isActive()).toBe(false);
});

test('ignores calls that come through a group, whose members may not know each other', async () => {
  await startJobRunners();
  // Creating a group pushes changes to its swarm. The replacement reports success at once, so that
  // the test does not depend on that.
  vi.spyOn(GroupSync, 'pushChangesToGroupSwarmIfNeeded').mockResolvedValue(RunJobResult.Success);
  const members = [alice, page.us] as PubkeyType[];
  const group = { groupName: 'Choir', members, us: members[1], inviteAsAdmin: false };
  const groupPk = await createGroup(group);
  const receive = vi.spyOn(calls, 'receive').mockResolvedValue();
  const { OFFER } = PellamService.CallMessage.Type;
  const callMessage = { type: OFFER, uuid: uuidOf(1n), sdps: ['AQ=='], sdpMids: ['video'] };
  const contentDecrypted = PellamService.Content.encode({ callMessage }).finish();
  const now = Date.now();
  // The same call arrives first through the group and then directly from Alice. The second case
  // shows that its content is acceptable, so the first is ignored because of the group and not
  // because of a malformed call.
  for (const place of [
    { source: groupPk, senderIdentity: alice },
    { source: alice, senderIdentity: '' },
  ]) {
    const times = { sentAtMs: now, receivedAtMs: now, messageExpirationFromRetrieve: null };
    const origin = { swarmPublicKey: page.us, namespace: 0, rawData: contentDecrypted };
    const swarmOrigin = { ...origin, storedAtMs: now };
    const fields = { id: '', messageHash: 'call', contentDecrypted, swarmOrigin, ...times };
    const decodedEnvelope = new SwarmDecodedEnvelope({ ...fields, ...place });
    await innerHandleSwarmContentMessage({ decodedEnvelope });
    // The spy is never reset, so the counts add up: 0 after the call through the group, then 1
    // after the direct one.
    expect(receive).toHaveBeenCalledTimes(place.senderIdentity ? 0 : 1);
  }
});
