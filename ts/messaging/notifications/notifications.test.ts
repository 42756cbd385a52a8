/*
 * Runs messages, reactions and calls through the conversation code and checks which notifications
 * reach a fake desktop. The setup replaces the window, the document and one kind of timer, and the
 * tests then share two chats, a running clock and the lists of notifications. An event is stored
 * and passed to `notify` or a related function, which leaves a postponed update behind. `settle`
 * runs that update, and what it shows depends on the focus, settings and read state at that
 * moment. `startAgain` clears the lists before each test and between the cases of the big loop.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { PellamService } from '../../../protos';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import type { StartRecord } from '../../shared/contract';
import {
  ConversationNotificationSetting,
  type ConversationNotificationSettingType,
} from '../../shared/conversation_records';
import { listen } from '../../shared/events';
import { setStartRecord } from '../../shared/start_record';
import { watchWindowFocus } from '../../util/window_focus';
import type { Call } from '../calls/library/call';
import { addMissedCall } from '../calls/records';
import { addCachedBlindedKey, loadKnownBlindedKeys } from '../communities/blinded_ids';
import { addSingleIncomingMessage, addSingleOutgoingMessage } from '../conversations/add_message';
import { BlockedNumberController } from '../conversations/blocked_contacts';
import type { ConversationModel } from '../conversations/conversation';
import { notify, notifyIncomingCall, notifyOfRequest } from '../conversations/notify';
import { setOpenConversationId } from '../conversations/open_conversation';
import { markAllAsRead, markReadElsewhere } from '../conversations/read_state';
import { ConvoHub } from '../conversations/registry';
import { markAsDeleted } from '../messages/delete/mark_as_deleted';
import { MessageModel } from '../messages/message';
import { Reactions } from '../reactions/reactions';
import type { Arrival } from '../receiving/store_message/arrival';
import { receiveReaction } from '../receiving/store_message/reaction';
import type { ReactionRecord } from '../sending/content/visible_messages';
import { type StartedConversations, startConversations } from '../testing/start_conversations';
import { Notifications, openNotifications } from './notifications';

const { REACT, REMOVE } = PellamService.DataMessage.Reaction.Action;

let page: StartedConversations;
let ben: ConversationModel;
let carl: ConversationModel;
/**
 * A counter instead of the real time. It is raised for each new event, so later events have higher
 * timestamps, and the first one gets 1001.
 */
let now = 1000;
/**
 * `desktop` holds the notifications that are open now. `shown` also keeps those that were closed
 * since the last `startAgain`, so it reveals one that appeared twice.
 */
const desktop: string[] = [];
const shown: string[] = [];
const updates: Array<() => unknown> = [];
const OUR_BLINDED_ID = `15${'ab'.repeat(32)}`;
/**
 * The fake timer catches only calls with exactly this delay, so it must equal the delay of the
 * postponed updates. With another value they would wait in real time, and `settle` would find
 * nothing to run.
 */
const COALESCING_MS = 2000;
/** Announcements have pauses between them, so that many messages don't keep a screen reader busy. */
const SEVERAL_SECONDS = { timeout: 10_000 };
/**
 * Saved before the spy is installed. If the fake called `globalThis.setTimeout` for other delays,
 * it would call itself without end.
 */
const realSetTimeout = globalThis.setTimeout;

beforeAll(async () => {
  page = await startConversations();
  await loadKnownBlindedKeys();
  // Maps the blinded id to our own account, so that a mention of it in a community counts as a
  // mention of us.
  const mapping = { blindedId: OUR_BLINDED_ID, serverPublicKey: 'aa', realVessaId: page.accountId };
  await addCachedBlindedKey(mapping);
  // The document claims to have the focus from the beginning. The test about a window that was
  // focused before the page loaded depends on this.
  vi.stubGlobal('document', { hasFocus: () => true });
  // A real `EventTarget`, because `look` dispatches its focus and blur events on it.
  vi.stubGlobal('window', Object.assign(new EventTarget(), { drawAttention() {} }));
  openNotifications(({ title, body }) => {
    const text = `${title}: ${body}`;
    desktop.push(text);
    shown.push(text);
    return { close: () => void desktop.splice(desktop.indexOf(text), 1) };
  });
  vi.spyOn(globalThis, 'setTimeout').mockImplementation(((task: () => unknown, delay: number) =>
    delay === COALESCING_MS ? updates.push(task) : realSetTimeout(task, delay)) as never);
  watchWindowFocus();
  Notifications.enable();
  ben = await startChat(2, 'Ben');
  carl = await startChat(3, 'Carl');
});
beforeEach(startAgain);
afterAll(async () => {
  vi.restoreAllMocks();
  await page.end();
  vi.unstubAllGlobals();
});

async function startAgain(): Promise<void> {
  // Clearing only schedules an update, so `settle` has to run before the open notification closes.
  // `shown` is emptied after that, and the user ends up away from the window.
  Notifications.clear();
  await settle();
  shown.splice(0);
  look(false);
}

async function startChat(number: number, name: string): Promise<ConversationModel> {
  const convo = await ConvoHub.use().getOrCreateAndWait(await page.makeId(number), 'private');
  convo.setActiveAt(1);
  // The chat must be approved, since messages of strangers do not cause ordinary notifications.
  // The last test takes the approval back for this reason.
  await convo.setIsApproved(true, false);
  await convo.setNickname(name);
  return convo;
}

const look = (isHere: boolean) => window.dispatchEvent(new Event(isHere ? 'focus' : 'blur'));

/** Runs the postponed updates. Returns what the desktop shows then. */
async function settle(): Promise<string[]> {
  // The list is emptied before the updates run, so each runs once. The returned array is the live
  // one and changes with later updates.
  await Promise.all(updates.splice(0).map(update => update()));
  return desktop;
}

/**
 * Stores the message without notifying, so that callers can choose between `notify` and
 * `notifyOfRequest`. `fields` can replace the defaults, for example the author of a post in a
 * community.
 */
const write = (convo: ConversationModel, body: string, fields = {}) =>
  addSingleIncomingMessage(convo, { source: convo.id, sent_at: ++now, body, ...fields });

async function receive(convo: ConversationModel, body: string, fields = {}): Promise<MessageModel> {
  const message = await write(convo, body, fields);
  await notify(convo, message);
  return message;
}

async function react(emoji: string, fieldsOfOurs = {}): Promise<ReactionRecord> {
  const ours = await addSingleOutgoingMessage(ben, {
    sent_at: ++now,
    body: 'Lunch?',
    ...fieldsOfOurs,
  });
  // The id of a reaction is the timestamp of the message it belongs to. If `now` was 1000, our
  // message gets 1001, the reaction has the id 1001, and it is sent at 1002.
  const reaction = { id: now, author: page.accountId, emoji, action: REACT };
  await Reactions.handleMessageReaction({ reaction, sender: ben.id, conversationId: ben.id });
  const fields = { source: ben.id, sent_at: ++now, type: 'incoming', reaction } as const;
  // The message that carries the reaction is not stored. Our own message is passed along as the
  // third argument, because the notification is about a reaction to it.
  await notify(ben, new MessageModel({ conversationId: ben.id, ...fields }), ours);
  return reaction;
}

function missCall({ id: peer }: ConversationModel): Promise<void> {
  // Only the fields given here exist on the call. Its id and time are the same number, since `now`
  // is raised just once.
  return addMissedCall({ peer, id: BigInt(++now), isVideo: false, theirTime: now } as Call);
}

/**
 * For each kind of event: a function that simulates it, and the settings of the chat with which it causes a
 * notification.
 */
const KINDS: Record<string, [() => Promise<unknown>, ConversationNotificationSettingType[]]> = {
  text: [() => receive(ben, 'Hi'), ['all']],
  mention: [() => receive(ben, `@${page.accountId}`), ['all', 'mentions_only']],
  'mention in a community': [() => receive(ben, `@${OUR_BLINDED_ID}`), ['all', 'mentions_only']],
  'mention of somebody else': [() => receive(ben, `@${carl.id}`), ['all']],
  answer: [
    async () => {
      const ours = await addSingleOutgoingMessage(ben, { sent_at: ++now, body: 'Lunch?' });
      // The timestamp and the author together point to our message. An answer to us is treated
      // like a mention, so it also gets through with "mentions_only".
      const quote = { timestamp: ours.getSentAt() ?? 0, author: page.accountId };
      await notify(ben, await write(ben, 'Yes', { quote }));
    },
    ['all', 'mentions_only'],
  ],
  reaction: [() => react('🎉'), ['all']],
  request: [async () => notifyOfRequest(ben, await write(ben, 'Who am I?')), ['all']],
  call: [() => notifyIncomingCall(ben, `call ${++now}`, () => true), ['all', 'mentions_only']],
  'missed call': [() => missCall(ben), ['all', 'mentions_only']],
};
/**
 * `before` is the focus when the event arrives, and `after` the focus when the postponed update
 * runs. Only the second decides whether something is shown.
 */
const PLACES: Record<string, { before: boolean; after: boolean }> = {
  'looks at the window': { before: true, after: true },
  'comes to the window': { before: false, after: true },
  'leaves the window': { before: true, after: false },
  'is elsewhere': { before: false, after: false },
};
/**
 * These are functions, so `now` is read after the event has arrived and covers it. The fixed 1000
 * lies before every event, so reading up to there must leave the notification alone.
 */
const READERS: Record<string, () => Promise<unknown> | undefined> = {
  nobody: () => undefined,
  'this device': () => markAllAsRead(ben),
  'another device': () => markReadElsewhere(ben, now),
  'another device, before it came': () => markReadElsewhere(ben, 1000),
  'another device, in another chat': () => markReadElsewhere(carl, now),
};

test('shows one notification for each event that the settings of the chat allow, unless the user has already seen it', async () => {
  // Failures are collected instead of thrown, so one run lists every wrong combination.
  const wrong: string[] = [];
  for (const [kind, [arrive, allowedBy]] of Object.entries(KINDS)) {
    for (const setting of ConversationNotificationSetting) {
      for (const [place, { before, after }] of Object.entries(PLACES)) {
        for (const [reader, read] of Object.entries(READERS)) {
          // Each kind and setting runs through 20 cases, from four places and five readers.
          ben.setNotificationsFor(setting);
          look(before);
          await arrive();
          look(after);
          await read();
          await settle();
          // When the network is interrupted, notifications are disabled and enabled again. Nothing may be
          // shown a second time.
          Notifications.disable();
          // `enable` does nothing on an enabled queue, so it schedules a second update only
          // because of the `disable` before it.
          Notifications.enable();
          await settle();
          // A ringing call stays although its chat is read, whereas a missed call goes away like a
          // message. Reading up to an earlier time, or in Carl's chat, does not count as seen.
          const isSeen = kind !== 'call' && ['this device', 'another device'].includes(reader);
          // A mention with "mentions_only" gives 1 if the user is elsewhere and nobody has read
          // it, but 0 if the user comes to the window before the update. No kind lists "disabled",
          // so that setting always gives 0.
          const expected = allowedBy.includes(setting) && !after && !isSeen ? 1 : 0;
          if (shown.length !== expected) {
            wrong.push(`${kind}, ${setting}, user ${place}, read by ${reader}: ${shown.length}`);
          }
          // `beforeEach` runs once for the whole loop, so each case has to clean up after itself.
          await startAgain();
        }
      }
    }
  }
  // Later tests use the same chat and expect its notifications to be on.
  ben.setNotificationsFor('all');
  expect(wrong).toEqual([]);
});

test('notifies of posts in a community, but not of those from before we joined it', async () => {
  const room = await ConvoHub.use().getOrCreateAndWait('https://rooms.example/lounge', 'group');
  // Of the two posts, 1999 lies before this time and 2001 after it, so only the second is shown.
  room.setLastJoinedTimestamp(2000);
  for (const serverTimestamp of [1999, 2001]) {
    const fields = { source: ben.id, serverTimestamp };
    await notify(room, await write(room, `${serverTimestamp}`, fields));
  }
  await settle();
  // The first "Ben" is the title. The second belongs to the text, which names the author in a
  // group.
  expect(shown).toEqual(['Ben: Ben: 2001']);
});

// Only macOS keeps notifications in a history, so they must not contain the text of disappearing messages
// there.
test.each([
  ['darwin', ['Zelto App: New Message', 'Zelto App: New Message', 'Eve: Hi']],
  ['linux', ['Eve: Secret', expect.stringMatching(/^Ben: .*🎉/), 'Eve: Hi']],
])('on %s, notifies of disappearing messages and reactions to them', async (platform, expected) => {
  const eve = await startChat(7, 'Eve');
  setStartRecord({ platform } as StartRecord);
  // For the reaction, the timer is set on our message and not on the reaction itself. Its
  // notification must still hide the text on macOS.
  const timer = { expirationType: 'deleteAfterRead', expireTimer: 60 } as const;
  const arrivals = [
    () => receive(eve, 'Secret', timer),
    () => react('🎉', timer),
    () => receive(eve, 'Hi'),
  ];
  for (const arrive of arrivals) {
    await arrive();
    await settle();
    // Without this, the next arrival would be counted together with the previous one, and the
    // title would become "New Messages".
    Notifications.clear();
  }
  setStartRecord(undefined);
  expect(shown).toEqual(expected);
});

test('shows no notification if the window is focused, even if it already was before the page loaded', async () => {
  // `startAgain` has just sent a blur event. Starting to watch again has to take the focus from
  // the document, as no focus event follows.
  watchWindowFocus();
  await receive(ben, 'Hi');
  expect(await settle()).toEqual([]);
});

test('while the window has the focus, screen readers are told of new messages, but nothing that notifications hide', async () => {
  const heard: string[] = [];
  const stop = listen('announcement', text => heard.push(text));
  look(true);
  setOpenConversationId(ben.id);
  ben.setNotificationsFor('disabled');
  await receive(ben, 'Muted');
  ben.setNotificationsFor('all');
  await Storage.put(SettingsKey.settingsNotification, 'name');
  await receive(ben, 'Hidden');
  // The setting is read when an announcement is made, not when the message arrives. The change to
  // "message" below must therefore wait until this one has been heard, or it could reveal
  // "Hidden".
  await expect.poll(() => heard.join(), SEVERAL_SECONDS).toContain('Ben');
  await Storage.put(SettingsKey.settingsNotification, 'message');
  await receive(carl, 'Elsewhere');
  await receive(ben, 'Hello');
  // Both messages fall into the pause after the first announcement and are told together. The open
  // chat comes first although Carl wrote earlier, and of his message only the name is told.
  await expect.poll(() => heard.join(), SEVERAL_SECONDS).toMatch(/Ben: Hello. .*Carl$/);
  expect(heard.join()).not.toMatch(/Muted|Hidden|Elsewhere/);
  setOpenConversationId(undefined);
  stop();
});

test('removes the notification of a reaction when it is taken back, or when another device has read the chat', async () => {
  const { id, author, emoji } = await react('🎉');
  expect(await settle()).toHaveLength(1);
  const model = new MessageModel({
    conversationId: ben.id,
    source: ben.id,
    sent_at: ++now,
    type: 'incoming',
  });
  // The same id, author and emoji identify the reaction that is taken back.
  const message = { reaction: { id, author, emoji, action: REMOVE } };
  await receiveReaction(ben, { model, message } as Arrival);
  expect(await settle()).toEqual([]);

  const text = await receive(ben, 'Hi');
  await react('🎉');
  expect(await settle()).toHaveLength(1);
  // This is the time of the text, which is two ticks older than the reaction. Both are expected to
  // disappear.
  await markReadElsewhere(ben, text.getSentAt()!);
  expect(await settle()).toEqual([]);
});

test('does not notify of deleted messages, removed reactions and muted chats, and keeps other notifications', async () => {
  await receive(carl, 'Call me');
  // Carl's notification is already open before the others arrive. The next update must leave it as
  // it is.
  expect(await settle()).toEqual(['Carl: Call me']);
  const dan = await startChat(6, 'Dan');
  await receive(dan, 'Hey');
  // Dan's chat is muted after his message has entered the queue, so the update itself has to check
  // the setting again.
  dan.setNotificationsFor('disabled');
  const regretted = await receive(ben, 'I hate you');
  // The message is not marked as read, so its notification must go because of the deletion alone.
  await markAsDeleted([regretted], 'markDeletedGlobally', { shouldMarkAsRead: false });
  const reaction = { ...(await react('😡')), action: REMOVE };
  await Reactions.handleMessageReaction({ reaction, sender: ben.id, conversationId: ben.id });
  expect(await settle()).toEqual(['Carl: Call me']);
  // A length of 1 proves that Carl's notification was neither replaced by one of the others nor
  // closed and shown again.
  expect(shown).toHaveLength(1);
});

test('reading a chat on another device keeps the notifications of other chats', async () => {
  await receive(carl, 'Call me');
  await receive(ben, 'Hi');
  expect(await settle()).toEqual(['New Messages: Most recent from Ben: Hi']);
  await markReadElsewhere(ben, now);
  // With Ben's message gone, a single entry is left, so the title changes from the count to the
  // sender's name.
  expect(await settle()).toEqual(['Carl: Call me']);
});

test("does not notify of messages from blocked people, nor of a stranger's messages after the first one", async () => {
  const stranger = await startChat(4, 'Stranger');
  await stranger.setIsApproved(false, false);
  // `receive` calls `notify`, which stays silent for a stranger. The first message of a stranger
  // is announced through `notifyOfRequest` instead, as in the "request" kind above.
  await receive(stranger, 'Buy!');
  const blocked = await startChat(5, 'Blocked');
  await BlockedNumberController.block(blocked.id);
  await receive(blocked, 'Buy!');
  const room = await ConvoHub.use().getOrCreateAndWait('https://rooms.example/lounge', 'group');
  const blindedId = `15${'cd'.repeat(32)}`;
  // Links the blinded author of the post to the blocked contact, so the block has to apply in the
  // community too.
  await addCachedBlindedKey({ blindedId, serverPublicKey: 'aa', realVessaId: blocked.id });
  await notify(room, await write(room, 'Buy!', { source: blindedId }));
  expect(await settle()).toEqual([]);
});
