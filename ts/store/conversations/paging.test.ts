/*
 * Tests how messages of one long chat are loaded, against a store and a database that are set up
 * once. `write` numbers the messages in order of time, and that number becomes the id, the time
 * and the basis for read or unread. The tests open the chat, change it through the database and
 * through `tell`, and then read the loaded window back from the store. They share the chat, the
 * store and the counter `sentAt`, so each one starts from what the earlier ones left behind.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { Data } from '../../data/data';
import { ConvoHub } from '../../messaging/conversations/registry';
import { removeMessages } from '../../messaging/conversations/remove_message';
import { MessageModel } from '../../messaging/messages/message';
import { StoredMessages } from '../../messaging/messages/stored_messages';
import {
  type StartedConversations,
  startConversations,
} from '../../messaging/testing/start_conversations';
import { tell } from '../../shared/events';
import type { MessageAttributes } from '../../shared/message_records';
import { sectionActions } from '../section/slice';
import { startStore } from '../start_store';
import type { InboxStore } from '../store';
import { fetchBottomMessagesForConversation } from './fetch_page';
import { openConversationWithMessages } from './open_conversation';
import { resetConversationExternal, showScrollToBottomButton } from './slice';

/**
 * Messages 1 to 5000 are read and 5001 to 5500 are unread. UNREAD is far above 2 * KEPT, so the
 * unread messages can't all be loaded at once.
 */
const READ = 5000;
const UNREAD = 500;
/** How many messages stay loaded, about as many as the timeline keeps around the view. */
const KEPT = 40;

let page: StartedConversations;
let store: InboxStore;
let friend: string;
let sentAt = 0;

beforeAll(async () => {
  page = await startConversations();
  friend = await page.makeId(2);
  await ConvoHub.use().getOrCreateAndWait(friend, 'private');
  store = await startStore();
  await Data.saveMessages(Array.from({ length: READ + UNREAD }, () => write()));
});
afterAll(() => page.end());

test('loads a long chat page by page to its end while it changes, without missing a message', async () => {
  await openConversationWithMessages(friend);
  store.dispatch(showScrollToBottomButton(true));
  // Starts with the last read message, so that `readOn` adds 5001, 5002 and so on, as far as they
  // are loaded.
  const seen = readOn([buildId(READ)]);
  for (let page = 0; seen.at(-1) !== getState().mostRecentMessageId; page++) {
    await changeChat(seen.length);
    // Delete the message at which the next page begins.
    if (page === 1) await Data.removeMessages([seen.at(-1)!]);
    // On the second turn, the message named here as the old bottom has already left the database,
    // yet the next page must follow on from it. It stays in `seen`, so the list expected at the
    // end still contains it.
    await store.dispatch(
      fetchBottomMessagesForConversation({
        conversationKey: friend,
        oldBottomMessageId: seen.at(-1)!,
        messageIdsToKeep: listLoaded().slice(-KEPT),
      }),
    );
    readOn(seen);
    // The window must stay below 80 messages. If the thunk ignored `messageIdsToKeep`, the window
    // would grow with each page.
    expect(getState().messages.length).toBeLessThan(2 * KEPT);
  }
  // The end of the chat is loaded now. Once the button is hidden, a new message has to join the
  // window without another page.
  store.dispatch(showScrollToBottomButton(false));
  await arrive();
  readOn(seen);
  // If ten messages arrived on the way, `sentAt` is 5510 and 511 ids are expected, from 5000 to
  // 5510.
  expect(seen).toEqual(
    Array.from({ length: sentAt - READ + 1 }, (_, index) => buildId(READ + index)),
  );
});

test('when all loaded messages are deleted at once, loads those that are left', async () => {
  await openConversationWithMessages(friend);
  const deleted = listLoaded();
  await removeMessages(ConvoHub.use().getOrThrow(friend), deleted);
  // The window is refilled from the database, which may end after `removeMessages` does, so this
  // waits for the first messages.
  await expect.poll(listLoaded).not.toEqual([]);
  const { oldestMessageId, mostRecentMessageId } = getState();
  expect(listLoaded().at(-1)).toBe(mostRecentMessageId);
  expect(oldestMessageId).toBe(buildId(1));
  expect(listLoaded()).not.toContain(deleted[0]);
});

test('if the user opens another section while a chat is loading, a small window goes on showing that section', async () => {
  const opening = openConversationWithMessages(friend);
  // Runs before `opening` is awaited, so the section changes while the chat is still loading.
  store.dispatch(sectionActions.setZeltoTab('wallet'));
  await opening;
  expect(store.getState()).toMatchObject({
    conversations: { selectedConversation: friend },
    section: { isMainInFront: false },
  });
  store.dispatch(sectionActions.setZeltoTab('chats'));
});

test('does not open a conversation that is removed while it is loading', async () => {
  // The earlier tests left this chat open. Without the reset, the last check would find that old
  // selection.
  store.dispatch(resetConversationExternal());
  const opening = openConversationWithMessages(friend);
  tell('conversationsRemoved', [friend]);
  await opening;
  expect(getState().selectedConversation).toBeUndefined();
});

/** Receives a new message, and changes an old one. */
async function changeChat(turn: number) {
  await arrive();
  // `turn` is the length of `seen`, so this is a message far below 5000, outside the part being
  // read. With 30 ids seen, it is message 00030.
  const old = await StoredMessages.getMessageById(buildId(turn));
  tell('messagesChanged', [old!.getMessageModelProps()]);
}

async function arrive() {
  const message = new MessageModel(write());
  await message.commit(false);
  tell('messagesChanged', [message.getMessageModelProps()]);
}

function write(): MessageAttributes {
  sentAt += 1;
  return {
    id: buildId(sentAt),
    conversationId: friend,
    type: 'incoming',
    source: friend,
    sent_at: sentAt,
    received_at: sentAt,
    body: 'hello',
    unread: sentAt > READ ? 1 : 0,
  };
}

const getState = () => store.getState().conversations;

/** Sorting messages by these ids gives the same order as sorting them by time. */
const buildId = (time: number) => `message ${String(time).padStart(5, '0')}`;

/**
 * The store keeps its messages unsorted. `map` makes a new array, so sorting it leaves the state
 * alone.
 */
function listLoaded(): string[] {
  return getState()
    .messages.map(message => message.propsForMessage.id)
    .sort();
}

/** Appends to `seen` all loaded messages that are newer than its last one. */
function readOn(seen: string[]): string[] {
  // Taken before the push. An id that was skipped is older than the next `last` and is never added
  // later, so a gap stays visible in `seen`.
  const last = seen.at(-1)!;
  seen.push(...listLoaded().filter(id => id > last));
  return seen;
}
