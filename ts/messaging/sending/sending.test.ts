/*
 * Exercises sending from `sendMessage` up to the handover to the `MessageQueue`, whose methods for
 * contacts, groups and our own devices are replaced by recorders. A typical test writes messages,
 * waits for the sending queue of the conversation, perhaps switches the network off and on, and
 * then looks at `handedOver` and at the stored messages. The tests share one database, the
 * `friend` conversation and the online state, so messages of earlier tests are still stored when
 * later ones run. That is why queries are limited to the newest messages, and why the restart
 * tests first collect what is already there.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { PellamService } from '../../../protos';
import { Data } from '../../data/data';
import { replacePool } from '../../network/nodes/pool';
import { publishIsOnline } from '../../network/onions/network_status';
import { NetworkTime } from '../../network/storage/network_time';
import { VessaRpc } from '../../network/storage/vessa_rpc';
import { listen } from '../../shared/events';
import type { MessageAttributes } from '../../shared/message_records';
import { DURATION } from '../../util/constants';
import { sleepFor } from '../../util/promise';
import { share } from '../../util/testing/share';
import { loadKnownBlindedKeys } from '../communities/blinded_ids';
import type { ConversationModel } from '../conversations/conversation';
import { learnAccount } from '../conversations/merge_chats';
import { ConvoHub } from '../conversations/registry';
import { markAsDeleted } from '../messages/delete/mark_as_deleted';
import { MessageModel } from '../messages/message';
import { getMessagePropStatus } from '../messages/render_props/message_props';
import { StoredMessages } from '../messages/stored_messages';
import { startConversations } from '../testing/start_conversations';
import type { ContentMessageNoProfile } from './content/content_message';
import { MessageQueue } from './queue/message_queue';
import { retrySend } from './resend';
import { findInterruptedMessages, sendInterruptedMessages } from './resume_sending';
import { MessageSentHandler } from './save_result';
import { queueSendingJob, sendMessage } from './send_message';

const GROUP = `03${'ab'.repeat(32)}`;

const page = share(startConversations, 'end');
let friend: string;

/** The messages that were passed to the queue, in order. */
const handedOver: Array<{ to: string; message: ContentMessageNoProfile }> = [];

// `friend` has to be set before any test runs, since `save` and most tests read it. The recorders
// resolve at once and report no result to `MessageSentHandler`, so a message that was handed over
// stays neither sent nor failed unless a test reports a result itself.
beforeAll(async () => {
  friend = await page.makeId(2);
  const queue = MessageQueue.use();
  vi.spyOn(queue, 'sendToPubKey').mockImplementation(async ({ key }, message) => {
    handedOver.push({ to: key, message });
  });
  vi.spyOn(queue, 'sendToGroupV2').mockImplementation(async ({ message }) => {
    handedOver.push({ to: message.destination, message });
  });
  vi.spyOn(queue, 'sendSyncMessage').mockImplementation(async ({ message }) => {
    handedOver.push({ to: 'our devices', message });
  });
});
beforeEach(() => {
  // Emptied in place, because the recorders and `decode` refer to this same array.
  handedOver.length = 0;
  // Some tests end while offline, and the next one would then only store its messages.
  publishIsOnline(true);
});

async function open(id: string, type: 'private' | 'group' | 'groupv2' = 'private') {
  const convo = await ConvoHub.use().getOrCreateAndWait(id, type);
  await convo.setIsApproved(true);
  return convo;
}

/**
 * The store returns the newest message first. Without a stored message the result is undefined, so
 * call this only after something was written.
 */
const findNewest = async (id: string) =>
  (await StoredMessages.getLastMessagesByConversation({ conversationId: id, limit: 1 }))[0];

/**
 * An empty job in the same queue ends only after the turns of the earlier messages. Offline, such
 * a turn ends as well: the job throws, and `saveFailure` records the message. So this waits for
 * the attempt, not for a successful handover.
 */
const waitForSending = (convo: ConversationModel) => queueSendingJob(convo, async () => {});

/**
 * Checks the encoded bytes rather than the parameters, so that a field lost during encoding is
 * noticed. Fails if fewer than `index + 1` messages were handed over.
 */
const decode = (index: number) =>
  PellamService.Content.decode(handedOver[index].message.plainTextBuffer());

test('sends a message to the contact, to the group or to our own devices, and nothing to legacy groups', async () => {
  const legacyGroup = await page.makeId(3);
  const conversations = [
    await open(friend),
    await open(page.accountId),
    await open(GROUP, 'groupv2'),
    await open(legacyGroup, 'group'),
  ];
  for (const convo of conversations) {
    await sendMessage(convo, { body: 'hello' });
    // Checked before waiting for the queue: the message must be visible as soon as `sendMessage`
    // resolves.
    expect((await findNewest(convo.id)).getPropsForMessage()).toMatchObject({
      text: 'hello',
      status: 'sending',
    });
    await waitForSending(convo);
  }
  // Four conversations give three entries. `passToQueue` accepts the legacy group without an error
  // but queues nothing for it.
  expect(handedOver.map(({ to }) => to)).toEqual([friend, 'our devices', GROUP]);
  expect(decode(0).dataMessage).toMatchObject({ body: 'hello' });
  // A note to ourselves goes out only as a sync message, and `syncTarget` tells our other devices
  // which chat it belongs to. Here that is our own account.
  expect(decode(1).dataMessage).toMatchObject({ body: 'hello', syncTarget: page.accountId });
});

test('sends a message once it is stored, even if its conversation cannot be saved', async () => {
  const convo = await open(friend);
  // Rejects one save of the conversation and then works again. `storeAndQueue` must catch this,
  // because a rejected `sendMessage` would return the text to the composer although the message is
  // stored.
  vi.spyOn(convo, 'commit').mockRejectedValueOnce(new Error('the disk is full'));
  await sendMessage(convo, { body: 'only once' });
  await waitForSending(convo);
  expect(handedOver).toHaveLength(1);
});

test('does not send a message that is deleted while it is queued, and no longer shows it as "sending"', async () => {
  const convo = await open(friend);
  // The real function is assigned when the job starts. Until then this placeholder does nothing.
  let endWait = () => {};
  // Blocks the conversation's own queue, not the sending queue. The first message gets as far as
  // `queueJob` in `sendMessageJob` and stops there, and the second waits behind it. Both are
  // therefore deleted before `saveIfWanted` looks at them. `sendMessage` still resolves, since it
  // waits only for storing.
  const waiting = convo.queueJob(() => new Promise<void>(resolve => (endWait = resolve)));
  await sendMessage(convo, { body: 'regretted' });
  await Data.removeMessage((await findNewest(friend)).id);
  await sendMessage(convo, { body: 'marked as deleted' });
  const marked = await findNewest(friend);
  await markAsDeleted([marked], 'markDeletedThisDevice', { shouldMarkAsRead: false });
  expect(getMessagePropStatus(marked)).toBeUndefined();
  endWait();
  await waiting;
  await waitForSending(convo);
  expect(handedOver).toEqual([]);
});

test('sends messages that were written offline in order once the network is back, except deleted ones', async () => {
  publishIsOnline(false);
  const convo = await open(friend);
  for (const body of ['first', 'regretted', 'second']) await sendMessage(convo, { body });
  await waitForSending(convo);
  // Newest first, so the three texts arrive as second, regretted, first. The limit keeps out
  // messages of earlier tests.
  const [, regretted, first] = await StoredMessages.getLastMessagesByConversation({
    conversationId: friend,
    limit: 3,
  });
  expect(first.getPropsForMessage().status).toBe('sending');
  await Data.removeMessage(regretted.id);
  publishIsOnline(true);
  // Nothing returns a promise for the sending that the network event starts, so poll for its
  // result.
  await expect.poll(() => handedOver).toHaveLength(2);
  expect([0, 1].map(index => decode(index).dataMessage?.body)).toEqual(['first', 'second']);
});

test('a message that has waited for the network gets a new time when it is sent, unless it may have arrived, and replies name this time', async () => {
  publishIsOnline(false);
  // A chat of its own, so that `findNewest` can't return messages of other tests, which have later
  // times than these.
  const convo = await open(await page.makeId(4));
  const halfAnHour = 30 * DURATION.MINUTES;
  // The clock stands still at T, half an hour ago. That is more than a second behind the last time
  // used, so `takeSendTime` follows it back. The three messages then get T, T + 1 and T + 2.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() - halfAnHour);
  await sendMessage(convo, { body: 'may have arrived' });
  const attempted = await findNewest(convo.id);
  // A message with `signedAt` counts as already attempted. It must keep its time, so that
  // receivers who have it ignore the second copy.
  await attempted.set({ signedAt: attempted.getSentAt() }).commit();
  await sendMessage(convo, { body: 'written offline' });
  const quote = { timestamp: (await findNewest(convo.id)).getSentAt()!, author: page.accountId };
  await sendMessage(convo, { body: 'a reply', quote });
  await waitForSending(convo);
  clock.mockRestore();
  const backAt = Date.now();
  publishIsOnline(true);
  await expect.poll(() => handedOver).toHaveLength(3);
  const [first, second, third] = handedOver.map(one => one.message.createAtNetworkTimestamp);
  expect(first).toBe(attempted.getSentAt());
  expect(second).toBeGreaterThanOrEqual(backAt);
  expect(third).toBeGreaterThan(second);
  // The reply was written with the old time of the quoted message. Both the sent and the stored
  // quote must follow the change, or they would point to a message that receivers don't know.
  expect(Number(decode(2).dataMessage?.quote?.id)).toBe(second);
  expect((await findNewest(convo.id)).getQuotedMessage()?.timestamp).toBe(second);
});

test('keeps the order of messages if two chats with the same person are merged while the first is being sent', async () => {
  const member = await open(`15${'cd'.repeat(32)}`);
  const account = await open(friend);
  // Bound before the spy is installed, so that the replacement can call the real method without
  // calling itself.
  const queueJob = member.queueJob.bind(member);
  let goOn = () => {};
  const held = new Promise<void>(resolve => (goOn = resolve));
  const sending = vi.spyOn(member, 'queueJob').mockImplementationOnce(async job => {
    await held;
    return queueJob(job);
  });
  await sendMessage(member, { body: 'first' });
  // The first message must already be inside its job when the chats merge. Otherwise the move to
  // the other chat during sending would not be tested.
  await expect.poll(() => sending.mock.calls.length).toBe(1);
  await loadKnownBlindedKeys();
  await learnAccount({
    blindedId: member.id,
    realVessaId: account.id,
    serverPublicKey: 'ab'.repeat(32),
  });
  for (const body of ['second', 'third']) await sendMessage(account, { body });
  // Gives the later texts time to overtake, which they would do if the `chatMerged` listener did
  // not make the account's queue wait for the member's queue.
  await sleepFor(100);
  goOn();
  await expect.poll(() => handedOver).toHaveLength(3);
  const bodies = [0, 1, 2].map(index => decode(index).dataMessage?.body);
  expect(bodies).toEqual(['first', 'second', 'third']);
});

test('sends the other waiting messages if the database refuses to save one of them', async () => {
  publishIsOnline(false);
  const convo = await open(friend);
  for (const body of ['refused', 'second', 'third']) await sendMessage(convo, { body });
  await waitForSending(convo);
  // Installed after the offline attempts have ended, so that the refusal hits the first update
  // after the network returns, which concerns the oldest message.
  vi.spyOn(Data, 'updateMessages').mockRejectedValueOnce(new Error('database is locked'));
  publishIsOnline(true);
  await expect.poll(() => handedOver).toHaveLength(2);
  expect([0, 1].map(index => decode(index).dataMessage?.body)).toEqual(['second', 'third']);
  const [, , refused] = await StoredMessages.getLastMessagesByConversation({
    conversationId: friend,
    limit: 3,
  });
  expect(refused.getPropsForMessage().status).toBe('error');
});

test('sends waiting messages even if loading them from the database fails at first', async () => {
  publishIsOnline(false);
  const convo = await open(friend);
  await sendMessage(convo, { body: 'loaded later' });
  await waitForSending(convo);
  const error = new Error('disk I/O error');
  // Two loads fail and the third reaches the real method. The network event is published only
  // once, so the retries must come from the code itself.
  vi.spyOn(StoredMessages, 'getMessagesById')
    .mockRejectedValueOnce(error)
    .mockRejectedValueOnce(error);
  publishIsOnline(true);
  await expect.poll(() => handedOver).toHaveLength(1);
  expect(decode(0).dataMessage?.body).toBe('loaded later');
});

test('sends waiting messages in the order in which they were written, each with a time of its own', async () => {
  const convo = await open(friend);
  await sendMessage(convo, { body: 'under way' });
  const { id } = await findNewest(friend);
  await waitForSending(convo);
  handedOver.length = 0;
  publishIsOnline(false);
  // Both texts are written in the same millisecond, so only `takeSendTime` keeps their times
  // apart.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 1);
  for (const body of ['first', 'second']) await sendMessage(convo, { body });
  clock.mockRestore();
  await waitForSending(convo);
  const sent = { device: friend, dbMessageIdentifier: id };
  // The oldest message is reported as failed last. If messages were sent in the order in which
  // they began to wait, it would come after "second".
  await MessageSentHandler.handleSwarmMessageSentFailure(sent, new Error('no network'));
  publishIsOnline(true);
  await expect.poll(() => handedOver).toHaveLength(3);
  const bodies = [0, 1, 2].map(index => decode(index).dataMessage?.body);
  expect(bodies).toEqual(['under way', 'first', 'second']);
  const times = handedOver.map(({ message }) => message.createAtNetworkTimestamp);
  expect(new Set(times).size).toBe(3);
});

test('corrects the times of messages that were written offline with a wrong clock', async () => {
  const ahead = 5 * DURATION.HOURS;
  const nodes = [1, 2, 3].map(number => ({
    ip: `10.0.0.${number}`,
    port: 1,
    pubkey_ed25519: `${number}`.repeat(64),
    pubkey_x25519: `${number}`.repeat(64),
    storage_server_version: [2, 9, 0],
  }));
  await replacePool(nodes);
  // The nodes answer that the network is five hours behind our clock. The time is nested as in a
  // batch response: a JSON text with one result for each request.
  const answer = vi.spyOn(VessaRpc, 'snodeRpcNoRetries').mockImplementation(async () => {
    const result = { code: 200, body: { t: Date.now() - ahead } };
    return { status: 200, body: JSON.stringify({ results: [result] }) } as never;
  });
  publishIsOnline(false);
  const convo = await open(friend);
  // The first message waits for an hour and fails.
  const timer = shortenHours();
  await sendMessage(convo, { body: 'failed' });
  await expect.poll(async () => (await findNewest(friend)).hasErrors()).toBe(true);
  const failed = await findNewest(friend);
  // Restored before the next message is written, or that one would fail at once too.
  timer.mockRestore();
  await sendMessage(convo, { body: 'early' });
  await waitForSending(convo);
  publishIsOnline(true);
  await expect.poll(() => handedOver).toHaveLength(1);
  const { createAtNetworkTimestamp } = handedOver[0].message;
  const { sent_at: failedAt } = (await StoredMessages.getMessageById(failed.id))!.attributes;
  for (const time of [createAtNetworkTimestamp, failedAt!]) {
    // Uncorrected times would be off by five hours, far more than the minute allowed here. The
    // failed message was not sent again, but its stored time must be corrected as well.
    expect(Math.abs(Date.now() - ahead - time)).toBeLessThan(DURATION.MINUTES);
  }
  answer.mockRestore();
  await replacePool([]);
  // Later tests compare times with `Date.now()`, so the learned difference must not remain.
  NetworkTime.reset();
});

test('marks a message as failed after an hour offline; "Resend" also works for community invitations and timer changes', async () => {
  publishIsOnline(false);
  const convo = await open(friend);
  const communityInvitation = { url: 'https://c.example/room', name: 'room' };
  await sendMessage(convo, { body: '', communityInvitation });
  await waitForSending(convo);
  // By this time the message is an hour old when the network returns, so it fails instead of being
  // sent.
  const clock = vi.spyOn(NetworkTime, 'now').mockReturnValue(Date.now() + DURATION.HOURS);
  publishIsOnline(true);
  await expect.poll(async () => (await findNewest(friend)).hasErrors()).toBe(true);
  await expect.poll(() => convo.getLastMessageStatus()).toBe('error');

  // While we are offline, "Resend" refuses old messages, and lets recent ones wait for the network.
  publishIsOnline(false);
  const notices: string[] = [];
  const stopListening = listen('notice', ({ id }) => notices.push(id));
  await retrySend(await findNewest(friend));
  stopListening();
  expect(notices).toEqual(['errorConnection']);
  expect((await findNewest(friend)).hasErrors()).toBe(true);
  // With the real clock the same message is recent again, so "Resend" lets it wait.
  clock.mockRestore();
  await retrySend(await findNewest(friend));
  await expect.poll(() => convo.getLastMessageStatus()).toBe('sending');
  publishIsOnline(true);
  await expect.poll(() => handedOver).toHaveLength(1);
  const timerChange = await save({
    expirationTimerUpdate: { expireTimer: 60, source: page.accountId },
    expirationType: 'deleteAfterSend',
    expireTimer: 60,
    errors: 'e',
  });
  await retrySend(timerChange);
  expect(decode(0).dataMessage).toMatchObject({ communityInvitation });
  expect(decode(1)).toMatchObject({ expirationTimer: 60, dataMessage: { flags: 1 } });
  expect(timerChange.getPropsForMessage().status).toBe('sending');
});

test('after a crash, sends messages that had not reached the queue, and marks old ones as failed', async () => {
  // Messages that earlier tests left without a result would also look interrupted, so they are
  // passed as pending.
  const others = (await StoredMessages.getOutgoingNeitherSentNorFailed(0)).map(({ id }) => id);
  const minuteAgo = Date.now() - DURATION.MINUTES;
  // The last two have no name because they must simply not be found: one is already sent, the
  // other is only a notice about a call. `old` is 61 minutes old, past the limit of an hour.
  const [lost, regretted, old, pending] = [
    await save({ body: 'lost', sent_at: minuteAgo }),
    await save({ body: 'regretted', sent_at: minuteAgo + 1 }),
    await save({ sent_at: minuteAgo - DURATION.HOURS }),
    await save({}),
    await save({ sent: true }),
    await save({ callNotificationType: 'started-call' }),
  ];
  const pendingIds = new Set([...others, pending.id]);
  expect(await findInterruptedMessages(pendingIds)).toEqual([lost.id, regretted.id]);
  publishIsOnline(false);
  const sending = sendInterruptedMessages();
  await Data.removeMessage(regretted.id);
  // The network is back only for a moment.
  publishIsOnline(true);
  // Offline again before any waiting code can run, since both events are published synchronously.
  // The message must survive this and go out at the next event.
  publishIsOnline(false);
  await sending;
  publishIsOnline(true);
  await expect.poll(() => handedOver).toHaveLength(1);
  // The stored time was exactly `minuteAgo`, so a greater one shows that the message got a new
  // time.
  expect(handedOver[0].message.createAtNetworkTimestamp).toBeGreaterThan(minuteAgo);
  expect(decode(0).dataMessage?.body).toBe('lost');
  expect((await StoredMessages.getMessageById(old.id))?.hasErrors()).toBe(true);
});

test('after a restart without a network, interrupted messages fail after an hour', async () => {
  const { id } = await save({ body: 'still offline' });
  publishIsOnline(false);
  const others = (await StoredMessages.getOutgoingNeitherSentNorFailed(0)).map(other => other.id);
  // Leaves out only the new message, so that it alone counts as interrupted. It is recent, so it
  // can fail only through the timer, not because of its age.
  await findInterruptedMessages(new Set(others.filter(other => other !== id)));
  const timer = shortenHours();
  void sendInterruptedMessages();
  await expect.poll(async () => (await StoredMessages.getMessageById(id))?.hasErrors()).toBe(true);
  timer.mockRestore();
});

/** Makes timers of an hour end at once. */
function shortenHours() {
  // Keeps the real function, since the replacement would otherwise call itself. Only a pause of
  // exactly one hour becomes 0; a pause of 100 stays 100. Callers must restore the returned spy.
  const { setTimeout } = globalThis;
  return vi
    .spyOn(globalThis, 'setTimeout')
    .mockImplementation(((task: () => void, pause: number) =>
      setTimeout(task, pause === DURATION.HOURS ? 0 : pause)) as never);
}

async function save(fields: Partial<MessageAttributes>): Promise<MessageModel> {
  // Stores the message without queueing it, as if the app had stopped in between. `fields` comes
  // last, so it can replace the defaults.
  const message = new MessageModel({
    conversationId: friend,
    type: 'outgoing',
    sent_at: Date.now(),
    ...fields,
  });
  await message.commit();
  return message;
}
