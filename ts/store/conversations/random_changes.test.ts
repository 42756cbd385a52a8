/*
 * Applies random changes to a chat and checks after each one that the loaded messages are a range
 * of the stored ones without gaps. The array `stored` is a simple model of the database: `receive`
 * and `remove` update it together with the real data, and the checks compare the store with it.
 * Random numbers come from a generator that each test seeds, so a failing seed can be run again
 * with the same choices. The store and the chat are shared by all seeds, while the messages are
 * replaced for each.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { Data } from '../../data/data';
import { ConvoHub } from '../../messaging/conversations/registry';
import { removeMessages } from '../../messaging/conversations/remove_message';
import { MessageModel } from '../../messaging/messages/message';
import { startConversations } from '../../messaging/testing/start_conversations';
import { tell } from '../../shared/events';
import type { MessageAttributes } from '../../shared/message_records';
import { share } from '../../util/testing/share';
import { startStore } from '../start_store';
import type { InboxStore } from '../store';
import { fetchBottomMessagesForConversation, fetchTopMessagesForConversation } from './fetch_page';
import {
  openConversationToSpecificMessage,
  openConversationWithMessages,
} from './open_conversation';
import { farMessagesDropped, showScrollToBottomButton } from './slice';

/**
 * Each seed is a test of its own with 60 changes. Setting SEEDS in the environment runs more or
 * fewer of them.
 */
const SEEDS = Number(process.env.SEEDS ?? 20);
const CHANGES = 60;

const page = share(startConversations, 'end');
let store: InboxStore;
let friend: string;
/** The times of all stored messages, sorted. */
let stored: number[] = [];
let random = 1;

beforeAll(async () => {
  friend = await page.makeId(2);
  await ConvoHub.use().getOrCreateAndWait(friend, 'private');
  store = await startStore();
});
// Each test sets `stored` anew, so messages of the previous seed must be gone from the database or
// the two would disagree.
beforeEach(() => Data.removeAllMessagesInConversation(friend));

const getState = () => store.getState().conversations;
const buildId = (time: number) => `message ${time}`;
const listLoaded = () =>
  getState()
    .messages.map(({ propsForMessage }) => propsForMessage.timestamp)
    .sort((one, other) => one - other);

/**
 * Returns a whole number from 0 to `count` - 1, so `count` must be at least 1. The state must not
 * be 0, as it would stay 0 forever, which is why the seeds begin at 1. The product stays below
 * 2^53, so the arithmetic is exact. With seed 1 the first state is 48271, and `pick(300)` returns
 * 271.
 */
function pick(count: number): number {
  random = (random * 48_271) % 2_147_483_647;
  return random % count;
}

const build = (time: number): MessageAttributes => ({
  id: buildId(time),
  conversationId: friend,
  type: 'incoming',
  source: friend,
  sent_at: time,
  received_at: time,
  body: 'hello',
  unread: 0,
});

async function receive(time: number): Promise<void> {
  // The id is built from the time, so a second message with the same time would have the id of the
  // first.
  if (stored.includes(time)) return;
  stored = [...stored, time].sort((one, other) => one - other);
  const message = new MessageModel(build(time));
  await message.commit(false);
  tell('messagesChanged', [message.getMessageModelProps()]);
}

async function remove(times: number[]): Promise<void> {
  stored = stored.filter(time => !times.includes(time));
  await removeMessages(ConvoHub.use().getOrThrow(friend), times.map(buildId));
  // Deleting loaded messages can start the loading of others. The checks must not run before that
  // has ended.
  await expect.poll(() => getState().areMoreMessagesBeingFetched, { interval: 1 }).toBe(false);
}

/** Changes that need a loaded message. Each one gets the times of all loaded messages. */
const CHANGES_OF_LOADED: Record<string, (loaded: number[]) => unknown> = {
  'loads older messages': loaded =>
    store.dispatch(
      fetchTopMessagesForConversation({
        conversationKey: friend,
        oldTopMessageId: buildId(loaded[0]),
        messageIdsToKeep: loaded.slice(0, 1 + pick(80)).map(buildId),
      }),
    ),
  'loads newer messages': loaded =>
    store.dispatch(
      fetchBottomMessagesForConversation({
        conversationKey: friend,
        oldBottomMessageId: buildId(loaded.at(-1)!),
        messageIdsToKeep: loaded.slice(-1 - pick(80)).map(buildId),
      }),
    ),
  'unloads messages': loaded => {
    // Keeps a run of 1 to 60 neighbours, cut short at the end of the window. Keeping scattered
    // messages would itself create gaps.
    const first = pick(loaded.length);
    store.dispatch(farMessagesDropped(loaded.slice(first, first + 1 + pick(60)).map(buildId)));
  },
  'scrolls up or down': () => store.dispatch(showScrollToBottomButton(pick(2) === 0)),
  'deletes all loaded messages': remove,
  'deletes some messages': () => {
    // Picks from all stored messages, so the run can lie outside the window, cross its edge or
    // include the first or last message of the chat. Half of the time it has at most 3 messages,
    // otherwise up to 150.
    const first = pick(stored.length);
    return remove(stored.slice(first, first + 1 + pick(pick(2) ? 3 : 150)));
  },
  'receives an old message': () => receive(stored[pick(stored.length)] + 1 + pick(8)),
  'jumps to a message': () =>
    openConversationToSpecificMessage({
      conversationKey: friend,
      messageIdToNavigateTo: buildId(stored[pick(stored.length)]),
      shouldHighlightMessage: true,
    }),
  'opens the chat again': () => openConversationWithMessages(friend),
};

test.each(Array.from({ length: SEEDS }, (_, index) => index + 1))(
  'the loaded messages have no gaps after random changes (seed %i)',
  async seed => {
    random = seed;
    // Times are 10 apart, which leaves room for old messages that arrive late. Seed 1 gives 50 +
    // 271 = 321 messages with the times 10 to 3210.
    stored = Array.from({ length: 50 + pick(300) }, (_, index) => (index + 1) * 10);
    await Data.saveMessages(stored.map(build));
    await openConversationWithMessages(friend);
    const done: string[] = [];
    // The initial times end at 3490 at most, so messages received from 10,000 on are newer than
    // those.
    for (let time = 10_000; done.length < CHANGES; time += 10) {
      const loaded = listLoaded();
      const choices = Object.entries(CHANGES_OF_LOADED);
      // The one extra number stands for receiving a new message. This is also done if nothing is
      // loaded, because the other changes need a loaded message.
      const choice = pick(choices.length + 1);
      if (loaded.length === 0 || choice === choices.length) {
        done.push('receives a new message');
        await receive(time);
      } else {
        done.push(choices[choice][0]);
        await choices[choice][1](loaded);
      }
      const now = listLoaded();
      // If nothing is loaded, both comparisons are made with undefined and are false, so the range
      // is empty too.
      const range = stored.filter(one => one >= now[0] && one <= now.at(-1)!);
      const context = `after ${done.slice(-10).join(', ')}`;
      expect(now, context).toEqual(range);
      // The window may be empty only if the chat is. After all loaded messages are deleted, others
      // must have been loaded.
      expect(now.length === 0, context).toBe(stored.length === 0);
      const { oldestMessageId, mostRecentMessageId } = getState();
      // If the store takes the top loaded message for the first of the chat, it must be so, or
      // older pages would never be fetched. The next check does the same for the end.
      if (oldestMessageId === buildId(now[0])) expect(now[0], context).toBe(stored[0]);
      if (mostRecentMessageId === buildId(now.at(-1)!)) {
        expect(now.at(-1), context).toBe(stored.at(-1));
      }
    }
  },
);
