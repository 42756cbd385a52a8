/*
 * Checks what happens when messages are read or removed: the unread count, the countdowns of
 * disappearing messages, the read receipts and the preview in the chat list. The tests fill a chat
 * with received messages, act on it, and then look at the conversation model, the stored rows or
 * the calls that the spies recorded. All tests share the started page, the spies and the setting
 * for read receipts, so each uses a chat number of its own, and the order matters for the setting.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { channels } from '../../data/channels';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import type { PubKey } from '../../shared/pub_key';
import { share } from '../../util/testing/share';
import { ConvoInfoVolatileWrapperActions } from '../../webworker/wrappers/convo_info_volatile';
import { handleConvoInfoVolatileUpdate } from '../config_sync/apply/read_states';
import { FetchMsgExpirySwarm, UpdateMsgExpirySwarm } from '../jobs/message_expiry';
import { commitNewMessages, MessageModel } from '../messages/message';
import type { ReadReceiptMessage } from '../sending/content/control_messages';
import { MessageQueue } from '../sending/queue/message_queue';
import { startConversations } from '../testing/start_conversations';
import { addSingleIncomingMessage, addSingleOutgoingMessage } from './add_message';
import type { ConversationModel } from './conversation';
import { updateAllPreviews, updateLastMessageNow } from './last_message';
import { markAllAsRead, markConversationRead, markReadElsewhere } from './read_state';
import { ConvoHub } from './registry';
import { removeMessage } from './remove_message';
import { refreshInMemoryDetails } from './unread_details';

const page = share(startConversations, 'end');
/**
 * These three spies replace the real functions, so no job is queued and nothing is sent. The tests
 * only look at the arguments.
 */
const shorten = vi.spyOn(UpdateMsgExpirySwarm, 'queueNewJobIfNeeded').mockResolvedValue();
const fetchExpiry = vi.spyOn(FetchMsgExpirySwarm, 'queueNewJobIfNeeded').mockResolvedValue();
const send = vi.spyOn(MessageQueue.use(), 'sendToPubKey').mockResolvedValue();

beforeAll(async () => {
  await Storage.put(SettingsKey.settingsReadReceipt, true);
});
// Clearing forgets the recorded calls but keeps the replacements, so each test counts its own
// calls from zero.
afterEach(() => vi.clearAllMocks());

async function startChat(number: number): Promise<ConversationModel> {
  const convo = await ConvoHub.use().getOrCreateAndWait(await page.makeId(number), 'private');
  convo.setActiveAt(1);
  // Read receipts go only to approved conversations, so without this line the lists of receipts
  // would stay empty.
  await convo.setIsApproved(true);
  return convo;
}

/**
 * With the default timer of 0, the spread adds nothing, and the message never disappears.
 */
const receive = (convo: ConversationModel, sentAt: number, expireTimer = 0) =>
  addSingleIncomingMessage(convo, {
    source: convo.id,
    sent_at: sentAt,
    body: `text ${sentAt}`,
    ...(expireTimer && { expirationType: 'deleteAfterRead', expireTimer }),
  });

const getReceipts = () =>
  send.mock.calls.map(([to, receipt]: [PubKey, unknown, number]) => [
    to.key,
    (receipt as ReadReceiptMessage).timestamps,
  ]);

test('marking messages as read sends read receipts and starts the timers after which the messages disappear', async () => {
  const ben = await startChat(2);
  for (const sentAt of [10, 20, 30]) await receive(ben, sentAt);
  const secret = await receive(ben, 40, 60);
  await addSingleOutgoingMessage(ben, { sent_at: 35, body: 'ours' });
  await refreshInMemoryDetails(ben);
  expect(ben.unreadDetails?.unreadCount).toBe(4);

  // The first call runs at once with the date 10. The other two fall into the waiting time, where
  // the later date wins: 30 is kept when 20 arrives. The second run therefore marks 20 and 30,
  // which gives two receipts and leaves only the message from 40 unread.
  markConversationRead(ben, { newestUnreadDate: 10 });
  markConversationRead(ben, { newestUnreadDate: 30 });
  markConversationRead(ben, { newestUnreadDate: 20 });
  await expect.poll(() => ben.unreadDetails?.unreadCount).toBe(1);
  await expect.poll(getReceipts).toEqual([
    [ben.id, [10]],
    [ben.id, [20, 30]],
  ]);
  expect(shorten).not.toHaveBeenCalled();

  // Our own timer is off, but the message has a timer from the other side.
  await markAllAsRead(ben);
  expect(shorten).toHaveBeenCalledExactlyOnceWith([secret.id]);
  const stored = await channels.getMessageById(secret.id);
  // The timer is 60 seconds and starts when the message is read. The limit of 50 seconds leaves
  // room for a slow run.
  expect(stored?.expires_at).toBeGreaterThan(Date.now() + 50_000);
  expect(ben.unreadDetails?.unreadCount).toBe(0);
});

test('messages read on another device expire at the same time as there, and only that device sends receipts', async () => {
  const carl = await startChat(3);
  carl.setExpirationArgs({ mode: 'deleteAfterRead', expireTimer: 60 });
  const secret = await receive(carl, 10, 60);
  // The other device had not received this message yet, so the message stays unread.
  const late = await receive(carl, 5, 60);
  // Reading up to 10 elsewhere skips this message although it was sent at 5, because 20 is later
  // than 10. Reading up to 20 includes it.
  await late.set({ arrivedLateAt: 20 }).commit();
  await refreshInMemoryDetails(carl);
  const readState = { lastReadTsMs: 10, forcedUnread: false };
  await ConvoInfoVolatileWrapperActions.set1o1(carl.id, readState);
  await handleConvoInfoVolatileUpdate();
  expect(fetchExpiry).toHaveBeenCalledExactlyOnceWith([secret.id]);
  expect(shorten).not.toHaveBeenCalled();
  expect(getReceipts()).toEqual([]);
  expect(carl.unreadDetails?.unreadCount).toBe(1);
  await markReadElsewhere(carl, 20);
  expect(carl.unreadDetails?.unreadCount).toBe(0);
});

test('no longer counts an unread message once it is removed, even if it is not the newest one', async () => {
  const eva = await startChat(5);
  // Both messages are received in order, but only the older one is kept in a variable.
  const [first] = [await receive(eva, 10), await receive(eva, 20)];
  await updateLastMessageNow(eva);
  await removeMessage(eva, first.id);
  expect(eva.unreadDetails?.unreadCount).toBe(1);
});

test('after the start, the chat list no longer shows messages that were deleted when the database was opened', async () => {
  const finn = await startChat(7);
  await receive(finn, 10);
  const secret = await receive(finn, 20, 60);
  await updateLastMessageNow(finn);
  expect(finn.getLastMessage()).toBe('text 20');
  // This deletes only the row, without `removeMessage`, so the preview has to be worked out again
  // from what is still stored.
  await channels.removeMessage(secret.id);
  await updateAllPreviews();
  expect(finn.getLastMessage()).toBe('text 10');
});

test('sends several read receipts if thousands of messages are read at once, since nodes refuse long ones', async () => {
  const eve = await startChat(6);
  const fields = { conversationId: eve.id, source: eve.id, type: 'incoming', unread: 1 } as const;
  // One more than a receipt can list, so the last date needs a second receipt. The dates differ
  // because duplicates are dropped before the list is split.
  const times = Array.from({ length: 5001 }, (_, index) => index + 1);
  const unread = times.map(sentAt => new MessageModel({ ...fields, sent_at: sentAt }));
  await commitNewMessages(unread, false);
  await markAllAsRead(eve);
  expect(getReceipts().flatMap(([, listed]) => listed.length)).toEqual([5000, 1]);
});

test('sends read receipts only to accepted contacts, and only if they are switched on', async () => {
  const dora = await startChat(4);
  await receive(dora, 10);
  await dora.setIsApproved(false);
  await markAllAsRead(dora);
  expect([getReceipts(), dora.unreadDetails?.unreadCount]).toEqual([[], 0]);

  await dora.setIsApproved(true);
  await receive(dora, 20);
  await dora.markAsUnread(true);
  await markAllAsRead(dora);
  // The message from 10 is missing here: it was already read before the approval, and no receipt
  // is sent later for it.
  expect(getReceipts()).toEqual([[dora.id, [20]]]);
  expect(dora.isMarkedUnread()).toBe(false);

  // The setting stays off afterwards, so tests that expect receipts must run before this one.
  await Storage.put(SettingsKey.settingsReadReceipt, false);
  await receive(dora, 30);
  await markAllAsRead(dora);
  // The calls are cleared only between tests, so this is still the earlier receipt, and the
  // message from 30 has added none.
  expect(getReceipts()).toEqual([[dora.id, [20]]]);
});
