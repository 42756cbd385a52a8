/*
 * Checks which incoming messages lead to a notification, and how typing is reported in both
 * directions. One page and the chat with Dayo serve the whole file, while the tests start further
 * chats under their own numbers. Notifications are caught by a spy, and `receive` sends messages
 * through the real throttle and returns the texts that came out. Throttles and typing timers run
 * on a fake clock, which has to be switched back to the real one before waiting for the database.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { addCachedBlindedKey, loadKnownBlindedKeys } from '../communities/blinded_ids';
import type { MessageModel } from '../messages/message';
import { Notifications } from '../notifications/notifications';
import type { TypingMessage } from '../sending/content/control_messages';
import { MessageQueue } from '../sending/queue/message_queue';
import { type StartedConversations, startConversations } from '../testing/start_conversations';
import { addSingleIncomingMessage } from './add_message';
import { BlockedNumberController } from './blocked_contacts';
import type { ConversationModel } from './conversation';
import { notifyIncomingCall, throttledNotify } from './notify';
import { ConvoHub } from './registry';
import { clearTypingTimers, notifyTypingNoCommit, throttledBumpTyping } from './typing';

let page: StartedConversations;
let dayo: ConversationModel;
const notified = vi.spyOn(Notifications, 'addNotification').mockReturnValue();

beforeAll(async () => {
  page = await startConversations();
  await loadKnownBlindedKeys();
  dayo = await startChat(6);
  await dayo.setNickname('Dayo');
});
// Clears the recorded calls but keeps the replaced `addNotification`, so notifications stay caught
// in later tests.
afterEach(() => vi.clearAllMocks());
afterAll(() => page.end());

async function startChat(number: number, isApproved = true): Promise<ConversationModel> {
  const convo = await ConvoHub.use().getOrCreateAndWait(await page.makeId(number), 'private');
  convo.setActiveAt(1);
  await convo.setIsApproved(isApproved, false);
  await convo.commit();
  return convo;
}

/** The texts of all notifications that came of these messages. */
async function receive(convo: ConversationModel, ...bodies: string[]): Promise<string[]> {
  const messages: MessageModel[] = [];
  for (const body of bodies) {
    messages.push(await addSingleIncomingMessage(convo, { source: convo.id, sent_at: 1, body }));
  }
  // Dayo's message marks the end. That a message caused no notification can only be judged once a
  // later one has come through.
  const last = await addSingleIncomingMessage(dayo, { source: dayo.id, sent_at: 1, body: 'last' });
  vi.useFakeTimers();
  for (const message of messages) throttledNotify(convo, message);
  // Lets the throttle of the first chat run out, so that its notification is requested before
  // Dayo's.
  vi.advanceTimersByTime(2000);
  throttledNotify(dayo, last);
  vi.advanceTimersByTime(2000);
  vi.useRealTimers();
  // the database tells whether to notify, and answers in turn: Dayo's message is the last
  const listTexts = () => notified.mock.calls.map(([{ title, message }]) => `${title}: ${message}`);
  await expect.poll(listTexts).toContain('Dayo: last');
  const texts = listTexts().filter(text => text !== 'Dayo: last');
  // A test may call `receive` several times, and each call must see only its own notifications.
  notified.mockClear();
  return texts;
}

test('one notification for several messages, and only for what the user wants to hear', async () => {
  const ben = await startChat(2);
  await ben.setNickname('Ben');
  // Both messages arrive within one pause, so the newer one stands for both.
  expect(await receive(ben, 'one', 'two')).toEqual(['Ben: two']);

  ben.setNotificationsFor('mentions_only');
  // Has the form of a blinded id: the prefix 15 and 64 hexadecimal digits. The mapping ties it to
  // our account, so a mention of it counts as a mention of us, unlike that of id 9.
  const ourBlindedId = `15${'ab'.repeat(32)}`;
  const mapping = { blindedId: ourBlindedId, serverPublicKey: 'aa', realVessaId: page.accountId };
  await addCachedBlindedKey(mapping);
  expect(await receive(ben, `hello @${await page.makeId(9)}`)).toEqual([]);
  expect(await receive(ben, `hello @${ourBlindedId}`)).toHaveLength(1);
  // The chat is still set to mentions only, yet a call is announced.
  await notifyIncomingCall(ben, 'call');
  expect(notified.mock.calls[0][0].message).toBe('Incoming call from Ben');
  // Otherwise the text of the call would turn up in the result of the next `receive`, which has to
  // be empty.
  notified.mockClear();
  ben.setNotificationsFor('disabled');
  expect(await receive(ben, 'three')).toEqual([]);
});

test('messages of strangers and of blocked people are silent', async () => {
  const stranger = await startChat(3, false);
  expect(await receive(stranger, 'buy!')).toEqual([]);
  // This person is approved, so only the block can explain the silence.
  const blocked = await startChat(4);
  await BlockedNumberController.block(blocked.id);
  expect(await receive(blocked, 'buy!')).toEqual([]);
});

test('the other side sees us typing while we do, and we see it', async () => {
  const send = vi.spyOn(MessageQueue.use(), 'sendTo1o1NonDurably').mockResolvedValue(1);
  await Storage.put(SettingsKey.settingsTypingIndicator, true);
  const carl = await startChat(5);
  vi.useFakeTimers();
  const start = Date.now();
  const sent: Array<[number, boolean]> = [];
  // Records the seconds since the start on the fake clock, together with the typing state that was
  // sent.
  send.mockImplementation(async ({ message }) => {
    sent.push([Math.round((Date.now() - start) / 1000), (message as TypingMessage).isTyping]);
    return 1;
  });
  // Presses a key every second from 0 to 25, then waits a minute. The 26 keys cause one message
  // every ten seconds, the last at 30. The stop follows at 35, ten seconds after the last key.
  for (let second = 0; second <= 25; second += 1) {
    throttledBumpTyping(carl);
    vi.advanceTimersByTime(second < 25 ? 1000 : 60_000);
  }
  expect(sent).toEqual([
    [0, true],
    [10, true],
    [20, true],
    [30, true],
    [35, false],
  ]);

  for (let key = 0; key < 3; key++) throttledBumpTyping(carl);
  // Clearing the timers cancels the repetition and also the stop message. The keys above add one
  // message to the five before, and the following minute adds none.
  clearTypingTimers(carl);
  vi.advanceTimersByTime(60_000);
  expect(sent).toHaveLength(6);

  notifyTypingNoCommit(carl, { isTyping: true, sender: carl.id });
  expect(carl.getConversationModelProps().isTyping).toBe(true);
  // The other side never says that it stopped, so the sign has to disappear by itself.
  vi.advanceTimersByTime(15_000);
  expect(carl.getConversationModelProps().isTyping).toBeUndefined();
  vi.useRealTimers();
});
