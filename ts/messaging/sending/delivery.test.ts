import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { PellamService } from '../../../protos';
import { Data } from '../../data/data';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { measureSpeed } from '../../network/connection_speed';
import { networkTimings } from '../../network/network_timings';
import { isNetworkOnline, publishIsOnline } from '../../network/onions/network_status';
import { SnodeNamespaces } from '../../network/storage/namespaces';
import { NetworkTime } from '../../network/storage/network_time';
import { StoreUserMessageSubRequest } from '../../network/storage/sub_requests/store';
import { PubKey, type PubkeyType } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { share } from '../../util/testing/share';
import { uuidV4 } from '../../util/uuid';
import { writeNewAttachmentData } from '../attachments/stored_files';
import { handleAcceptConversationRequestWithoutConfirm } from '../conversations/accept_request';
import { addSingleOutgoingMessage } from '../conversations/add_message';
import { BlockedNumberController } from '../conversations/blocked_contacts';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import { markAsDeleted } from '../messages/delete/mark_as_deleted';
import { StoredMessages } from '../messages/stored_messages';
import { sendMessageReaction } from '../reactions/send_reaction';
import { connectConversations } from '../testing/connect_conversations';
import { CallMessage, ReadReceiptMessage, UnsendMessage } from './content/control_messages';
import { toRawMessage } from './content/raw_message';
import { VisibleMessage } from './content/visible_messages';
import { MessageSender } from './message_sender';
import { MessageQueue, MessageQueueCl } from './queue/message_queue';
import { PendingMessageCache } from './queue/pending_message_cache';
import { retrySend } from './resend';
import { findInterruptedMessages, sendInterruptedMessages } from './resume_sending';
import { MessageSentHandler } from './save_result';
import { sendMessage } from './send_message';

const page = share(connectConversations, 'end');
let ben: ConversationModel;

beforeAll(async () => {
  ben = await ConvoHub.use().getOrCreateAndWait(await page.makeId(2), 'private');
});
afterEach(async () => {
  page.network.faults.clear();
  // Wait until the queue is empty. It also contains the copies for our other devices.
  const tryAgain = () => {
    MessageQueue.use().processAllPending();
    return readPending();
  };
  await expect.poll(tryAgain).toEqual([]);
});

const findNewest = async () =>
  (await StoredMessages.getLastMessagesByConversation({ conversationId: ben.id, limit: 1 }))[0];

const hasStatus = (status: string) =>
  expect.poll(async () => (await findNewest()).getPropsForMessage().status).toBe(status);

async function readTexts(): Promise<string[]> {
  const contents = await page.readSwarm(2);
  return contents.flatMap(({ dataMessage }) => dataMessage?.body ?? []);
}

/** Makes timers of exactly this length end at once. */
function skipPauses(length: number) {
  const { setTimeout } = globalThis;
  const start = (task: () => void, pause: number, ...args: []) =>
    setTimeout(task, pause === length ? 0 : pause, ...args);
  return vi.spyOn(globalThis, 'setTimeout').mockImplementation(start as never);
}

const readPending = () => JSON.parse(Storage.get(SettingsKey.pendingMessages, '[]'));

test('stores a text in the swarm of its receiver, shows it as sent and copies it to our other devices', async () => {
  await sendMessage(ben, { body: 'hello' });
  await hasStatus('sent');
  expect(await readTexts()).toEqual(['hello']);
  const { attributes } = await findNewest();
  expect(attributes).toMatchObject({ sent_to: [ben.id], messageHash: expect.any(String) });
  const copy = { dataMessage: { body: 'hello', syncTarget: ben.id } };
  await expect.poll(() => page.readSwarm(1)).toMatchObject([copy]);
});

test('gives texts that are sent in the same millisecond different times, because receivers identify messages by their time', async () => {
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now());
  const bodies = ['first', 'second', 'third'];
  await Promise.all(bodies.map(body => sendMessage(ben, { body })));
  await expect.poll(readTexts).toEqual(expect.arrayContaining(bodies));
  clock.mockRestore();
  const sent = (await page.readSwarm(2)).slice(-bodies.length);
  expect(new Set(sent.map(({ sigTimestamp }) => Number(sigTimestamp))).size).toBe(bodies.length);
});

test("sends a text again if a node's response is empty, and the text still arrives only once", async () => {
  page.network.faults.add({ on: 'store', change: () => ({}), times: 2 });
  await sendMessage(ben, { body: 'once' });
  await hasStatus('sent');
  expect((await readTexts()).filter(text => text === 'once')).toHaveLength(1);
});

test('a text that every node refuses shows as failed, does not disappear and can be sent again', async () => {
  ben.setExpirationArgs({ mode: 'deleteAfterSend', expireTimer: 60 });
  page.network.faults.add({ on: 'store', status: 400 });
  await sendMessage(ben, { body: 'refused' });
  await hasStatus('error');
  await expect.poll(readPending).toEqual([]);
  expect((await findNewest()).getExpiresAt()).toBeUndefined();

  page.network.faults.clear();
  await retrySend(await findNewest());
  await hasStatus('sent');
  const { expires_at, sent_at = 0 } = (await findNewest()).attributes;
  expect(expires_at).toBeGreaterThanOrEqual(sent_at + 60_000);
  ben.setExpirationArgs({ mode: 'off', expireTimer: 0 });
});

test('sending again keeps the time of a message only if the first attempt may have arrived', async () => {
  const cases = [
    { fault: { change: () => ({}) }, isSameTime: true },
    { fault: { status: 400 }, isSameTime: false },
  ];
  for (const { fault, isSameTime } of cases) {
    page.network.faults.add({ on: 'store', ...fault });
    await sendMessage(ben, { body: 'again' });
    await hasStatus('error');
    const { id, attributes } = await findNewest();
    page.network.faults.clear();
    await retrySend(await findNewest());
    await hasStatus('sent');
    const sentAgain = (await StoredMessages.getMessageById(id))!;
    expect(sentAgain.getSentAt() === attributes.sent_at).toBe(isSameTime);
    const last = (await page.readSwarm(2)).at(-1);
    expect(Number(last?.sigTimestamp)).toBe(sentAgain.getSentAt());
  }
});

test('a text that was pending before a restart keeps its new time if it has to be sent again', async () => {
  const body = 'sent again after a restart';
  const writtenAt = Date.now() - 5000;
  const { id } = await addSingleOutgoingMessage(ben, { body, sent_at: writtenAt });
  const fields = { createAtNetworkTimestamp: writtenAt, dbMessageIdentifier: id, body };
  const queued = toRawMessage(PubKey.cast(ben.id), new VisibleMessage(fields), 0);
  // The state of the clock is not persisted.
  const message = { ...queued, clock: undefined };
  const loseAnswers = page.network.faults.add({ on: 'store', change: () => ({}) });
  await expect(MessageSender.sendSingleMessage({ message })).rejects.toThrow();
  loseAnswers();
  await MessageSender.sendSingleMessage({ message });
  const copies = (await page.readSwarm(2)).filter(({ dataMessage }) => dataMessage?.body === body);
  expect(new Set(copies.map(({ sigTimestamp }) => Number(sigTimestamp))).size).toBe(1);
});

test('corrects the time of messages that were written while our clock was wrong', async () => {
  NetworkTime.reset();
  for (const node of ['a', 'b', 'c']) {
    NetworkTime.setLatestTimestampOffset(5 * DURATION.HOURS, 'test', node);
  }
  await sendMessage(ben, { body: 'late' });
  await sendMessage(ben, { body: 'later' });
  await expect.poll(readTexts).toContain('later');
  await hasStatus('sent');
  const [first, second] = (await page.readSwarm(2)).slice(-2).map(content => content.sigTimestamp);
  expect(Number(first)).toBeGreaterThan(Date.now() - DURATION.MINUTES);
  expect(Number(second)).toBeGreaterThan(Number(first));
  expect((await findNewest()).getSentAt()).toBe(Number(second));
  expect(ben.getActiveAt()).toBe(Number(second));
});

test('sends a blocked person only requests to delete messages, and the signal that a call has ended', async () => {
  await BlockedNumberController.setBlocked(ben.id, true);
  const { length } = await page.readSwarm(2);
  const message = { createAtNetworkTimestamp: Date.now(), dbMessageIdentifier: uuidV4() };
  const call = { ...message, uuid: uuidV4(), sdps: ['offer'] };
  const { OFFER, END_CALL } = PellamService.CallMessage.Type;
  const queue = MessageQueue.use();
  for (const content of [
    new VisibleMessage({ ...message, body: 'refused' }),
    new CallMessage({ ...call, type: OFFER }),
    new CallMessage({ ...call, type: END_CALL }),
    new UnsendMessage({ ...message, author: page.accountId, referencedMessageTimestamp: 1 }),
  ]) {
    await queue.sendTo1o1NonDurably({
      pubkey: PubKey.cast(ben.id),
      message: content,
      namespace: 0,
    });
  }
  await BlockedNumberController.setBlocked(ben.id, false);
  expect((await page.readSwarm(2)).slice(length)).toMatchObject([
    { callMessage: { type: END_CALL } },
    { unsendRequest: {} },
  ]);
});

test('after we accept a message request, tells its sender once the network is back, unless the chat was deleted', async () => {
  const countAnswers = async (number: number) =>
    (await page.readSwarm(number)).filter(content => content.messageRequestResponse).length;
  // The numbers of test accounts. Number 5 has not sent us a message request.
  const strangers = [3, 4, 5];
  const sending = vi.spyOn(MessageSender, 'sendSingleMessage');
  page.network.faults.add({ on: 'store', status: 400 });
  for (const number of strangers) {
    const id = await page.makeId(number);
    const stranger = await ConvoHub.use().getOrCreateAndWait(id, 'private');
    await stranger.setDidApproveMe(number !== 5);
    await handleAcceptConversationRequestWithoutConfirm({
      convoId: id,
      approvalMessageTimestamp: Date.now(),
    });
    if (number === 4) await stranger.setIsApproved(false);
  }
  const failures = [{ type: 'rejected' }, { type: 'rejected' }];
  await expect.poll(() => sending.mock.settledResults).toMatchObject(failures);
  sending.mockRestore();
  expect(readPending()).toHaveLength(2);
  page.network.faults.clear();
  publishIsOnline(false);
  publishIsOnline(true);
  await expect.poll(readPending).toEqual([]);
  expect(await Promise.all(strangers.map(countAnswers))).toEqual([1, 0, 0]);
});

test('retries a reaction until it arrives, and removes it once it is too old or we have left the group', async () => {
  const message = await addSingleOutgoingMessage(ben, { sent_at: Date.now(), sent: true });
  const readReacts = async () =>
    Object.keys((await StoredMessages.getMessageById(message.id))?.getReacts() ?? {});
  const sending = vi.spyOn(MessageSender, 'sendSingleMessage');
  page.network.faults.add({ on: 'store', status: 400 });
  await sendMessageReaction(message.id, '🎉');
  await expect.poll(readReacts).toEqual(['🎉']);
  const failures = [{ type: 'rejected' }, { type: 'rejected' }];
  await expect.poll(() => sending.mock.settledResults).toMatchObject(failures);
  expect(readPending()).toHaveLength(2);

  vi.spyOn(NetworkTime, 'now').mockReturnValue(Date.now() + 15 * DURATION.DAYS);
  MessageQueue.use().processAllPending();
  await expect.poll(readReacts).toEqual([]);
  vi.restoreAllMocks();

  const toLeftGroup = new VisibleMessage({
    createAtNetworkTimestamp: Date.now(),
    dbMessageIdentifier: uuidV4(),
    reaction: { id: 1, author: page.accountId, emoji: '🎉', action: 0 },
  });
  const group = PubKey.cast(`03${'a'.repeat(64)}`);
  const { ClosedGroupMessages } = SnodeNamespaces;
  await MessageQueue.use().sendToPubKey(group, toLeftGroup, ClosedGroupMessages);
  const readReceivers = () => readPending().map(({ device }: { device: string }) => device);
  await expect.poll(readReceivers).not.toContain(group.key);
});

test('stores a reaction and its copy for our other devices in the same write, so that a crash loses neither', async () => {
  const message = await addSingleOutgoingMessage(ben, { sent_at: Date.now(), sent: true });
  const put = vi.spyOn(Storage, 'put');
  await sendMessageReaction(message.id, '🎉');
  const readWrites = () =>
    put.mock.calls.flatMap(([key, value]) =>
      key === SettingsKey.pendingMessages ? [JSON.parse(String(value))] : [],
    );
  await expect
    .poll(() => readWrites()[0])
    .toMatchObject([{ device: ben.id }, { device: page.accountId }]);
  put.mockRestore();
});

test('retries a deletion for everyone until it arrives, and sends later messages after it', async () => {
  const takeAway = page.network.faults.add({ on: 'store', status: 400 });
  const sending = vi.spyOn(MessageSender, 'sendSingleMessage');
  const deletion = new UnsendMessage({
    createAtNetworkTimestamp: Date.now(),
    dbMessageIdentifier: uuidV4(),
    author: page.accountId,
    referencedMessageTimestamp: 1234,
  });
  await MessageQueue.use().sendToPubKey(PubKey.cast(ben.id), deletion, SnodeNamespaces.Default);
  // Wait until sending the deletion has failed for now. A text that is queued earlier would be sent before
  // the deletion.
  await expect.poll(() => sending.mock.settledResults).toMatchObject([{ type: 'rejected' }]);
  sending.mockRestore();
  takeAway();
  await sendMessage(ben, { body: 'after the deletion' });
  await hasStatus('sent');
  const [last, text] = (await page.readSwarm(2)).slice(-2);
  expect(Number(last.unsendRequest?.timestamp)).toBe(1234);
  expect(text.dataMessage?.body).toBe('after the deletion');
  await expect.poll(readPending).toEqual([]);
});

test('retries a read receipt until it arrives', async () => {
  const takeAway = page.network.faults.add({ on: 'store', status: 400 });
  const sending = vi.spyOn(MessageSender, 'sendSingleMessage');
  const fields = { createAtNetworkTimestamp: Date.now(), dbMessageIdentifier: uuidV4() };
  const receipt = new ReadReceiptMessage({ ...fields, timestamps: [1234] });
  await MessageQueue.use().sendToPubKey(PubKey.cast(ben.id), receipt, SnodeNamespaces.Default);
  await expect.poll(() => sending.mock.settledResults).toMatchObject([{ type: 'rejected' }]);
  sending.mockRestore();
  takeAway();
  const tryAgain = async () => {
    MessageQueue.use().processAllPending();
    return (await page.readSwarm(2)).at(-1)?.receiptMessage?.timestamp?.map(Number);
  };
  await expect.poll(tryAgain).toEqual([1234]);
});

test('if a reaction could not be sent yet and the user removes it, sends only the removal', async () => {
  const react = async (action: number) => {
    const message = new VisibleMessage({
      createAtNetworkTimestamp: Date.now(),
      dbMessageIdentifier: uuidV4(),
      reaction: { id: 1234, author: ben.id, emoji: '🎉', action },
    });
    await MessageQueue.use().sendToPubKey(PubKey.cast(ben.id), message, SnodeNamespaces.Default);
  };
  const sending = vi.spyOn(MessageSender, 'sendSingleMessage').mockRejectedValueOnce(new Error());
  await react(0);
  await expect.poll(() => sending.mock.settledResults).toMatchObject([{ type: 'rejected' }]);
  sending.mockRestore();
  await react(1);
  await expect.poll(readPending).toEqual([]);
  const sent = (await page.readSwarm(2)).flatMap(({ dataMessage }) => dataMessage?.reaction ?? []);
  const actions = sent.filter(({ id }) => Number(id) === 1234).map(({ action }) => action);
  expect(actions).toEqual([1]);
});

test('sends our other devices the copy of a message before a reaction to it, even if we react while the message is being sent', async () => {
  for (const waitsForSending of [true, false]) {
    const { length } = await page.readSwarm(1);
    let stores = 0;
    const isSlow = () => ++stores === (waitsForSending ? 2 : 1);
    page.network.faults.add({ on: 'store', delayMs: 300, when: isSlow });
    await sendMessage(ben, { body: 'copied slowly' });
    if (waitsForSending) await hasStatus('sent');
    await sendMessageReaction((await findNewest()).id, '🎉');
    const readCopies = async () =>
      (await page.readSwarm(1))
        .slice(length)
        .map(({ dataMessage }) => dataMessage?.reaction?.emoji ?? dataMessage?.body);
    await expect.poll(readCopies).toEqual(['copied slowly', '🎉']);
  }
});

test('sends a text 20 s after earlier files if the file server does not answer, but uploads these one after the other', async () => {
  const pauses: Array<() => void> = [];
  const { setTimeout } = globalThis;
  const hold = (task: () => void, pause: number, ...args: []) =>
    pause === 20 * DURATION.SECONDS ? pauses.push(task) : setTimeout(task, pause, ...args);
  const timer = vi.spyOn(globalThis, 'setTimeout').mockImplementation(hold as never);
  await Data.generateAttachmentKeyIfEmpty();
  const answer = page.network.faults.hold({ on: 'POST /file' });
  const data = new Uint8Array([1, 2, 3]);
  for (const body of ['the plan', 'the map']) {
    const path = await writeNewAttachmentData(data);
    await sendMessage(ben, { body, attachments: [{ path, contentType: 'text/plain', size: 3 }] });
  }
  await sendMessage(ben, { body: 'call me' });
  for (const endPause of pauses) endPause();
  await expect.poll(readTexts).toContain('call me');
  expect(await readTexts()).not.toContain('the plan');
  const uploads = page.network.requests.filter(({ what }) => what === 'POST /file');
  expect(uploads.length).toBeLessThan(2);
  answer();
  await expect.poll(readTexts).toContain('the map');
  expect((await readTexts()).slice(-2)).toEqual(['the plan', 'the map']);
  timer.mockRestore();
});

test('after a restart, sends a message that was not uploaded yet, and then our reaction to it', async () => {
  const { length } = await page.readSwarm(2);
  const written = { body: 'not uploaded', sent_at: Date.now() };
  const { id } = await addSingleOutgoingMessage(ben, written);
  await sendMessageReaction(id, '🎉');
  const reacts = { '🎉': { senders: [page.accountId] } };
  await expect.poll(async () => (await findNewest()).getReacts()).toMatchObject(reacts);
  await findInterruptedMessages(new Set());
  await sendInterruptedMessages();
  const readSent = async () => (await page.readSwarm(2)).slice(length);
  await expect.poll(readSent).toHaveLength(2);
  const [message, { dataMessage }] = await readSent();
  expect(message.dataMessage?.body).toBe('not uploaded');
  expect(dataMessage?.reaction).toMatchObject({ emoji: '🎉', id: message.sigTimestamp });
});

test('if the user reacts to a failed message, sends the reaction after the message is sent again', async () => {
  const { length } = await page.readSwarm(2);
  page.network.faults.add({ on: 'store', status: 400 });
  await sendMessage(ben, { body: 'sent late' });
  await hasStatus('error');
  page.network.faults.clear();
  await sendMessageReaction((await findNewest()).id, '🎉');
  await expect
    .poll(async () => Object.keys((await findNewest()).getReacts() ?? {}))
    .toEqual(['🎉']);
  await retrySend(await findNewest());
  const readSent = async () =>
    (await page.readSwarm(2))
      .slice(length)
      .map(({ dataMessage }) => dataMessage?.reaction?.emoji ?? dataMessage?.body);
  await expect.poll(readSent).toEqual(['sent late', '🎉']);
});

test('sends our other devices the copy of a message that is deleted only on this device while it is being sent', async () => {
  const answer = page.network.faults.hold({ on: 'store' });
  await sendMessage(ben, { body: 'deleted only here' });
  await expect.poll(readPending).toMatchObject([{ device: ben.id }]);
  await expect.poll(async () => (await findNewest()).mayHaveLeft()).toBe(true);
  await markAsDeleted([await findNewest()], 'markDeletedThisDevice', { shouldMarkAsRead: true });
  answer();
  const readCopy = async () => (await page.readSwarm(1)).at(-1)?.dataMessage?.body;
  await expect.poll(readCopy).toBe('deleted only here');
});

test('if a request hangs, its message waits until the network answers again; if only the server hangs, it fails after one more attempt', async () => {
  const { id } = await addSingleOutgoingMessage(ben, { body: 'hung', sent_at: Date.now() });
  const timeOut = () =>
    MessageSentHandler.handlePublicMessageSentFailure(
      { dbMessageIdentifier: id },
      Object.assign(new Error('The request took too long'), { name: 'TimeoutError' }),
    );
  networkTimings.nodeRequestTimeout = 200;
  page.network.faults.add({ hang: true });
  await timeOut();
  expect(isNetworkOnline()).toBe(false);
  await hasStatus('sending');
  page.network.faults.clear();
  networkTimings.nodeRequestTimeout = 10_000;
  // After time-outs, the connection counts as slow, and requests wait longer.
  measureSpeed(1_000_000, 1);
  publishIsOnline(true);
  await hasStatus('sent');
  await timeOut();
  await hasStatus('sent');
  await timeOut();
  await hasStatus('error');
});

test('if the copy of a message for our other devices could not be sent, sends it again after the next message', async () => {
  let stores = 0;
  page.network.faults.add({ on: 'store', status: 400, when: () => ++stores > 1 });
  const sending = vi.spyOn(MessageSender, 'sendSingleMessage');
  await sendMessage(ben, { body: 'copied late' });
  const results = [{ type: 'fulfilled' }, { type: 'rejected' }];
  await expect.poll(() => sending.mock.settledResults).toMatchObject(results);
  sending.mockRestore();
  expect(readPending()).toMatchObject([{ device: page.accountId }]);
  page.network.faults.clear();
  await sendMessage(ben, { body: 'copied at once' });
  const readCopies = async () =>
    (await page.readSwarm(1)).slice(-2).map(({ dataMessage }) => dataMessage?.body);
  await expect.poll(readCopies).toEqual(['copied late', 'copied at once']);
  await expect.poll(readPending).toEqual([]);
});

test('if a node stores only some messages of a batch, marks the others as failed', async () => {
  const messages = await Promise.all(
    ['a', 'b', 'c'].map(body => addSingleOutgoingMessage(ben, { body, sent_at: Date.now() })),
  );
  const sortedSubRequests = messages.map(
    ({ id }, index) =>
      new StoreUserMessageSubRequest({
        destination: ben.id as PubkeyType,
        encryptedData: Uint8Array.of(index),
        ttlMs: 60_000,
        plainTextBuffer: null,
        dbMessageIdentifier: id,
        createdAtNetworkTimestamp: Date.now(),
        getNow: Date.now,
      }),
  );
  let stores = 0;
  page.network.faults.add({ on: 'store', status: 400, when: () => ++stores === 2 });
  const results = await MessageSender.sendEncryptedDataToSnode({
    destination: ben.id,
    sortedSubRequests,
    method: 'sequence',
    allow401s: false,
  });
  expect(results?.map(({ code }) => code)).toEqual([200, 400]);
  const stored = await StoredMessages.getMessagesById(messages.map(({ id }) => id));
  const failed = stored.filter(message => message.hasErrors()).map(message => message.get('body'));
  expect(failed.sort()).toEqual(['b', 'c']);
});

test('sends pending messages after a restart', async () => {
  page.network.faults.add({ on: 'store', hang: true });
  await sendMessage(ben, { body: 'late' });
  await expect.poll(readPending).toMatchObject([{ device: ben.id }]);
  page.network.faults.clear();
  new MessageQueueCl(new PendingMessageCache()).processAllPending();
  await hasStatus('sent');
  expect(await readTexts()).toContain('late');
});

test('sends a text that is queued again while its failed attempt is being removed from the queue', async () => {
  const pending = new PendingMessageCache();
  const queue = new MessageQueueCl(pending);
  const { id } = await addSingleOutgoingMessage(ben, { body: 'twice queued', sent_at: Date.now() });
  const fields = {
    createAtNetworkTimestamp: Date.now(),
    dbMessageIdentifier: id,
    body: 'twice queued',
  };
  const send = () => queue.sendToPubKey(PubKey.cast(ben.id), new VisibleMessage(fields), 0);
  const remove = pending.remove.bind(pending);
  vi.spyOn(pending, 'remove').mockImplementationOnce(async message => {
    await remove(message);
    await send();
  });
  vi.spyOn(MessageSender, 'sendSingleMessage').mockRejectedValueOnce(new Error('no network'));
  await send();
  await expect.poll(readTexts).toContain('twice queued');
  vi.restoreAllMocks();
});

test('retries a text if the database has failed while the text was being sent', async () => {
  const body = 'after an error';
  const { id } = await addSingleOutgoingMessage(ben, { body, sent_at: Date.now() });
  const timer = skipPauses(30 * DURATION.SECONDS);
  vi.spyOn(StoredMessages, 'getMessageById').mockRejectedValueOnce(new Error('disk I/O error'));
  const text = new VisibleMessage({
    createAtNetworkTimestamp: Date.now(),
    dbMessageIdentifier: id,
    body,
  });
  const queue = new MessageQueueCl(new PendingMessageCache());
  await queue.sendToPubKey(PubKey.cast(ben.id), text, SnodeNamespaces.Default);
  await expect.poll(readTexts).toContain(body);
  timer.mockRestore();
});

test('does not send a pending text that the user has deleted', async () => {
  const fields = { createAtNetworkTimestamp: Date.now(), body: 'regretted' };
  const message = new VisibleMessage({ ...fields, dbMessageIdentifier: uuidV4() });
  const pending = new PendingMessageCache();
  await pending.add(toRawMessage(PubKey.cast(ben.id), message, 0));
  new MessageQueueCl(pending).processAllPending();
  await expect.poll(readPending).toEqual([]);
  expect(await readTexts()).not.toContain('regretted');
});

test('does not send a pending text that the user has deleted on this device', async () => {
  const stored = await addSingleOutgoingMessage(ben, {
    body: 'regretted too',
    sent_at: Date.now(),
  });
  await markAsDeleted([stored], 'markDeletedThisDevice', { shouldMarkAsRead: true });
  const fields = { createAtNetworkTimestamp: Date.now(), body: 'regretted too' };
  const message = new VisibleMessage({ ...fields, dbMessageIdentifier: stored.id });
  const pending = new PendingMessageCache();
  await pending.add(toRawMessage(PubKey.cast(ben.id), message, 0));
  new MessageQueueCl(pending).processAllPending();
  await expect.poll(readPending).toEqual([]);
  expect(await readTexts()).not.toContain('regretted too');
});

test('sends a message with the timer that was set when it was written', async () => {
  ben.setExpirationArgs({ mode: 'deleteAfterSend', expireTimer: 30 });
  await sendMessage(ben, { body: 'gone soon' });
  ben.setExpirationArgs({ mode: 'off', expireTimer: 0 });
  await expect.poll(readTexts).toContain('gone soon');
  const sent = (await page.readSwarm(2)).find(
    ({ dataMessage }) => dataMessage?.body === 'gone soon',
  );
  expect(sent?.expirationTimer).toBe(30);
});

test('stores a delete-after-read message on the swarm for longer than its timer', async () => {
  ben.setExpirationArgs({ mode: 'deleteAfterRead', expireTimer: 30 });
  await sendMessage(ben, { body: 'read me some day' });
  await hasStatus('sent');
  await expect.poll(readTexts).toContain('read me some day');
  const [{ context }] = page.network.nodes;
  const newest = [...context.messages.listAfter(ben.id, 0, '')].at(-1)!;
  expect(newest.expiresAt - Date.now()).toBeGreaterThan(DURATION.DAYS);
  ben.setExpirationArgs({ mode: 'off', expireTimer: 0 });
});

test('stops retrying the copy of a message for our other devices once the message has expired', async () => {
  page.network.faults.add({ on: 'store', status: 400 });
  const pending = new PendingMessageCache();
  const bodies = ['expired', 'cleared here'];
  for (const [index, body] of bodies.entries()) {
    const copy = new VisibleMessage({
      createAtNetworkTimestamp: Date.now() - DURATION.MINUTES,
      dbMessageIdentifier: uuidV4(),
      body,
      syncTarget: ben.id,
      expirationType: 'deleteAfterSend',
      expireTimer: [30, 3600][index],
    });
    await pending.add(toRawMessage(PubKey.cast(page.accountId), copy, 0));
  }
  const sending = vi.spyOn(MessageSender, 'sendSingleMessage');
  new MessageQueueCl(pending).processAllPending();
  await expect.poll(() => sending.mock.settledResults).toMatchObject([{ type: 'rejected' }]);
  sending.mockRestore();
  expect(pending.getAllPending()).toHaveLength(1);
  await pending.remove(pending.getAllPending()[0]);
});

test('marks a pending text as failed if it is more than an hour old when the application starts', async () => {
  const sentAt = Date.now() - 2 * DURATION.HOURS;
  const { id } = await addSingleOutgoingMessage(ben, { body: 'forgotten', sent_at: sentAt });
  const fields = { createAtNetworkTimestamp: sentAt, dbMessageIdentifier: id, body: 'forgotten' };
  const message = toRawMessage(PubKey.cast(ben.id), new VisibleMessage(fields), 0);
  await new PendingMessageCache().add(message);
  new MessageQueueCl(new PendingMessageCache()).processAllPending();
  await expect.poll(async () => (await StoredMessages.getMessageById(id))?.hasErrors()).toBe(true);
  expect(await readTexts()).not.toContain('forgotten');
});
