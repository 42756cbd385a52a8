/** Measures how long it takes to update the chat list and the unread count if one of 10,000 chats changes. */

import {
  conversationComparator,
  getGlobalUnreadMessageCount,
  getLeftPaneConversationIds,
} from '../ts/store/conversations/list';
import { NO_CONVERSATIONS, type ReduxConversationType } from '../ts/store/conversations/lookup';
import { conversationsChanged } from '../ts/store/conversations/slice';
import { getEmptyConversationState } from '../ts/store/conversations/state';
import { createStore } from '../ts/store/store';
import { findMedian, measureSync } from './measure';
import type { Row } from './row';

const CHATS = 10_000;
const ROUNDS = 100;

export async function benchChats(): Promise<Row[]> {
  // The multiplier 7919 shares no factor with 10,000, so each time from 1 to 10,000 goes to
  // exactly one chat: chat 1 gets 7920 and chat 2 gets 5839.
  const chats = Array.from({ length: CHATS }, (_, index) =>
    // Mix the order of the chats, because the rows of the database are unsorted, too.
    buildChat(index, ((index * 7919) % CHATS) + 1),
  );
  const conversationLookup = NO_CONVERSATIONS.with(chats);
  const store = createStore({
    conversations: { ...getEmptyConversationState(), conversationLookup },
  });
  const times: [number[], number[]] = [[], []];
  for (let round = 0; round < ROUNDS; round++) {
    // The step of 97 hits a different chat in each of the 100 rounds, and its new time is later
    // than those of all chats so far. In round 3, chat 291 gets the time 10,004.
    const changed = buildChat((round * 97) % CHATS, CHATS + round + 1);
    times[0].push(
      measureSync(() => {
        store.dispatch(conversationsChanged([changed]));
        getLeftPaneConversationIds(store.getState());
        getGlobalUnreadMessageCount(store.getState());
      }),
    );
    // Sorting works in place, so each round sorts a new copy. Making the copy is not part of the
    // measured time.
    const all = [...store.getState().conversations.conversationLookup.values()];
    times[1].push(measureSync(() => all.sort(conversationComparator)));
  }
  const [ours, sort] = times.map(findMedian);
  return [
    {
      what: 'update the chat list after one of 10,000 chats has changed',
      ours: `${ours.toFixed(1)} ms`,
      beside: `${sort.toFixed(1)} ms (sorting the list once)`,
      ratio: ours / sort,
      aim: 1.5,
    },
  ];
}

function buildChat(index: number, activeAt: number): ReduxConversationType {
  // The same index gives the same id, so a changed chat replaces its earlier version instead of
  // adding one. For chat 255, the prefix is followed by 62 zeros and ff.
  const id = `05${index.toString(16).padStart(64, '0')}`;
  return { id, activeAt, type: 'private', isPrivate: true, isApproved: true, unreadCount: 1 };
}
