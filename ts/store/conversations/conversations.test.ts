/*
 * Checks the state of the conversations through a real store, which the tests change with
 * application events and with actions, as the application does. The main subject is the list of
 * loaded messages: it must stay free of gaps while messages arrive, move in time or are deleted.
 * Others are what opening, closing and deleting a chat keep or clear. In most helpers, one number
 * serves as both the id and the time of a message, so the expected lists can be read as points in
 * time.
 */
import { beforeEach, expect, test } from 'vitest';
import type { ConversationModelProps } from '../../shared/conversation_records';
import { tell } from '../../shared/events';
import type { MessageModelProps, QuotedMessageDraft } from '../../shared/message_records';
import { listenToEvents } from '../listen_to_events';
import { search } from '../search/run_search';
import { type MessageResultProps, updateSearchTerm } from '../search/slice';
import { createStore, type InboxStore } from '../store';
import { fetchBottomMessagesForConversation } from './fetch_page';
import { getLeftPaneConversationIds } from './list';
import { NO_CONVERSATIONS } from './lookup';
import {
  markConversationInitialLoadingInProgress,
  openConversationExternal,
  openConversationToSpecificMessage,
  openRightPanel,
  quoteMessage,
  resetConversationExternal,
  setIsCompositionTextAreaFocused,
  showScrollToBottomButton,
  toggleSelectedMessageId,
  updateMentionsMembers,
} from './slice';
import { getEmptyConversationState } from './state';

/**
 * All tests share this store, so what one leaves behind is still there for the next, except for
 * what beforeEach and open() reset.
 */
const store: InboxStore = createStore();
// Connects the events to the store once. Without this, the calls of tell() below would not reach
// it.
listenToEvents(store.dispatch);
const read = () => store.getState().conversations;

// Removes the chats before adding them, so that a nickname or a loading flag from the previous
// test is gone.
beforeEach(() => {
  tell('conversationsRemoved', ['amaka', 'bisi', 'we']);
  tell(
    'conversationsAdded',
    ['amaka', 'bisi', 'we'].map(id => buildChat(id)),
  );
});

test('keeps the loading state of a changed conversation, and ignores changes to conversations that were removed', () => {
  const loading = { conversationKey: 'bisi', isInitialFetchingInProgress: true };
  store.dispatch(markConversationInitialLoadingInProgress(loading));
  tell('conversationsRemoved', ['amaka']);
  // The change to 'amaka' comes after its removal and must not bring it back. The one to 'bisi'
  // carries no loading flag, so the flag has to survive from the old entry.
  tell('conversationsChanged', [buildChat('amaka'), buildChat('bisi', { nickname: 'Bisi' })]);
  expect(read().conversationLookup.get('amaka')).toBeUndefined();
  expect(read().conversationLookup.get('bisi')).toMatchObject({
    nickname: 'Bisi',
    isInitialFetchingInProgress: true,
  });
});

test('after all conversations were removed, nothing of them remains in the state', () => {
  open({ loaded: [8] });
  // Adds a draft of a reply, so that there is more to clear than the conversations and the open
  // chat.
  store.dispatch(quoteMessage({ convoId: 'amaka', id: '8' } as QuotedMessageDraft));
  tell('conversationsRemoved', ['amaka', 'bisi', 'we']);
  expect(read()).toEqual(getEmptyConversationState());
});

test('ConversationLookup has the same content as a plain Map after a thousand changes', () => {
  const expected = new Map<string, string>();
  let lookup = NO_CONVERSATIONS;
  for (let turn = 0; turn < 1000; turn++) {
    // Scatters the ids: 0, 215, 109 and so on. As 7919 and 321 have no common factor, 321 turns
    // give 321 different ids before one comes up again.
    const id = `chat ${(turn * 7919) % 321}`;
    if (turn % 3 === 0) {
      // Removing an id that isn't there must be harmless and must not change the size.
      lookup = lookup.without([id, 'unknown']);
      expected.delete(id);
    } else {
      // The same id twice in one call: the later entry has to win, and the size may grow by one at
      // most.
      lookup = lookup.with([buildChat(id), buildChat(id, { nickname: `${turn}` })]);
      expected.set(id, `${turn}`);
    }
    expect(lookup.size).toBe(expected.size);
  }
  // Sorted on both sides, because the lookup doesn't have to keep the order in which a Map would
  // return its entries.
  const names = Array.from(lookup.values(), ({ id, nickname }) => [id, nickname]);
  expect(names.sort()).toEqual([...expected].sort());
});

test('shows Note to Self in the chat list even before the first note, unless it is hidden', () => {
  // An `activeAt` of 0 means that no note was written yet. Only the negative priority hides the
  // chat.
  const listWith = (priority: number) => {
    const changes = { priority, isMe: true, isApproved: true, activeAt: 0 };
    tell('conversationsChanged', [buildChat('we', changes)]);
    return getLeftPaneConversationIds(store.getState());
  };
  expect([-1, 0, 1].map(listWith)).toEqual([[], ['we'], ['we']]);
});

/**
 * `newest` is the newest message of the chat, whether loaded or not. `shown` is in the order of
 * the store, where a late message stands at the end, so [7, 9, 8] is no mistake.
 */
interface Arrival {
  loaded: number[];
  newest: number;
  isAway?: boolean;
  arrives: number;
  shown: number[];
  newestThen: number;
}

// A message may join the loaded ones only if nothing unloaded can lie between them. With 4 to 6
// loaded and 9 the newest, adding 10 would hide that 7 to 9 are missing. With 8 and 9 loaded, 10
// does fit, but is held back while the reader is further up, and only the newest id moves on. A
// message between two loaded ones is added even then, since leaving it out would make a gap.
test.each<[string, Arrival]>([
  [
    'a new message',
    { loaded: [7, 8, 9], newest: 9, arrives: 10, shown: [7, 8, 9, 10], newestThen: 10 },
  ],
  [
    'a new message, if those before it are not loaded',
    { loaded: [4, 5, 6], newest: 9, arrives: 10, shown: [4, 5, 6], newestThen: 9 },
  ],
  [
    'a change of an old message that is not loaded',
    { loaded: [7, 8, 9], newest: 9, arrives: 2, shown: [7, 8, 9], newestThen: 9 },
  ],
  [
    'an old message that arrives late',
    { loaded: [1, 3], newest: 3, arrives: 0.5, shown: [1, 3, 0.5], newestThen: 3 },
  ],
  [
    'a new message while the reader is further up',
    { loaded: [8, 9], newest: 9, isAway: true, arrives: 10, shown: [8, 9], newestThen: 10 },
  ],
  [
    'a message between loaded ones while the reader is further up',
    { loaded: [7, 9], newest: 9, isAway: true, arrives: 8, shown: [7, 9, 8], newestThen: 9 },
  ],
])(
  'the loaded messages have no gaps after %s',
  (_, { loaded, newest, isAway, arrives, shown, newestThen }) => {
    open({ loaded, newest });
    if (isAway) store.dispatch(showScrollToBottomButton(true));
    // The second message belongs to a chat that isn't open. Despite its late time, it must change
    // neither the list nor the newest id.
    tell('messagesChanged', [buildMessage(arrives), buildMessage(99, 'bisi')]);
    expect(read().messages.map(getId)).toEqual(shown.map(String));
    expect(read().mostRecentMessageId).toBe(String(newestThen));
  },
);

test('adds only the first of thousands of messages that arrive at once', () => {
  open({ loaded: [1, 2], newest: 2 });
  // Runs from 5002 down to 3, newest first, so taking the first entries as they come would leave a
  // gap after message 2.
  const times = Array.from({ length: 5000 }, (_, index) => 5002 - index);
  tell(
    'messagesChanged',
    times.map(time => buildMessage(time)),
  );
  const shown = read().messages.map(({ propsForMessage }) => propsForMessage.timestamp);
  // The list must be 1, 2, 3 and so on without a hole. How many are added is left open, as long as
  // it is fewer than 100.
  expect(shown).toEqual(Array.from({ length: shown.length }, (_, index) => index + 1));
  expect(shown.length).toBeLessThan(100);
  // The newest id still points to the last message, which tells that more can be loaded.
  expect(read().mostRecentMessageId).toBe('5002');
});

test('keeps an old message that arrives while the next page is loading', () => {
  open({ loaded: [1, 2, 4], newest: 6 });
  const ids = ['1', '2', '4'];
  const request = { conversationKey: 'amaka', oldBottomMessageId: '4', messageIdsToKeep: ids };
  // Dispatched by hand, so that a message can arrive between the beginning and the end of the
  // request.
  store.dispatch(fetchBottomMessagesForConversation.pending('page', request));
  // Message 3 is neither among the ids to keep, which were fixed when the request began, nor in
  // the page. Replacing the list with just those two sets would lose it.
  tell('messagesChanged', [buildMessage(3)]);
  const page = {
    messagesProps: [4, 5, 6].map(time => buildMessage(time)),
    quotedMessagesProps: [],
    firstUnreadMessageId: null,
    oldestMessageId: '1',
    mostRecentMessageId: '6',
  };
  store.dispatch(fetchBottomMessagesForConversation.fulfilled(page, 'page', request));
  expect(read().messages.map(getId).sort()).toEqual(['1', '2', '3', '4', '5', '6']);
});

test('removes a message from the loaded ones if its corrected time moves it between messages that are not loaded', () => {
  const correct = (id: number, timestamp: number) => {
    const message = buildMessage(id);
    tell('messagesChanged', [
      { ...message, propsForMessage: { ...message.propsForMessage, timestamp } },
    ]);
    return read().messages.map(getId);
  };
  // The steps build on each other. Message 8 moves to 8.5, still between 7 and 9. Message 9 moves
  // to 3, before the oldest loaded one, where others may be missing. Message 7 moves to 11, past
  // 8.5 and into the part up to 12 that isn't loaded.
  open({ loaded: [7, 8, 9], newest: 12 });
  expect(correct(8, 8.5)).toEqual(['7', '8', '9']);
  expect(correct(9, 3)).toEqual(['7', '8']);
  expect(correct(7, 11)).toEqual(['8']);
});

test('removes a deleted message from every part of the store', () => {
  const found = (id: string, conversationId: string) =>
    ({ id, conversationId, body: 'secret', snippet: null }) as MessageResultProps;
  const term = { query: 'secret', searchType: 'global' } as const;
  // Puts message 9 into all four places: the loaded messages, the quoted ones, a draft and the
  // search results. Runs before each of the three cases, because each of them takes something
  // away.
  const begin = () => {
    open({ loaded: [8, 9], newest: 9 });
    // The second message is quoted by a reply, but isn't loaded itself.
    for (const time of [9, 2]) tell('quotedMessageLoaded', buildMessage(time));
    // The draft in 'bisi' is the control: it must outlast deletions in 'amaka'.
    for (const [convoId, id] of [
      ['amaka', '9'],
      ['bisi', '5'],
    ]) {
      store.dispatch(quoteMessage({ convoId, id, text: 'secret' } as QuotedMessageDraft));
    }
    store.dispatch(updateSearchTerm(term));
    const searchResultMessages = [found('9', 'amaka'), found('2', 'amaka'), found('5', 'bisi')];
    const results = { searchResultContactsAndGroups: [], searchResultMessages };
    // Puts the results in directly, without a search.
    store.dispatch(search.fulfilled(results as never, '', term));
  };
  // Reduces the four places to ids, so that one comparison covers them all.
  const look = () => ({
    shown: read().messages.map(getId),
    quotes: read().quotedMessages.map(getId),
    replies: Object.values(read().quotedMessageByConversation).map(reply => reply.id),
    found: store.getState().search.searchResultMessages.map(({ id }) => id),
  });

  begin();
  tell('messagesGone', { conversationId: 'amaka', messageIds: ['9', '2'] });
  // Message 8 belongs to 'amaka'. Named together with the wrong chat, it must stay loaded.
  tell('messagesGone', { conversationId: 'bisi', messageIds: ['8'] });
  expect(look()).toEqual({ shown: ['8'], quotes: [], replies: ['5'], found: ['5'] });
  // With 9 gone, the newest id falls back to the newest message that is left.
  expect(read().mostRecentMessageId).toBe('8');

  begin();
  // A marked message keeps its place in the chat, but its text must no longer turn up in a draft
  // or in the search results. Message 2 wasn't named and is still found.
  tell('messagesGone', { conversationId: 'amaka', messageIds: ['9'], areMarked: true });
  expect(look()).toMatchObject({ shown: ['8', '9'], replies: ['5'], found: ['2', '5'] });

  begin();
  // Without ids, the event means all messages of the chat, including those that aren't loaded,
  // such as 5 in 'bisi'.
  tell('messagesGone', { conversationId: 'amaka' });
  tell('messagesGone', { conversationId: 'bisi' });
  expect(look()).toEqual({ shown: [], quotes: [], replies: [], found: [] });
});

test('shows a message that arrives after all others were deleted, even if the user had scrolled up', () => {
  open({ loaded: [8] });
  // Means that the reader is further up, which would normally hold back a new message. Once the
  // list is empty there is no place to keep, and holding it back would leave the chat blank.
  store.dispatch(showScrollToBottomButton(true));
  tell('messagesGone', { conversationId: 'amaka', messageIds: ['8'] });
  tell('messagesChanged', [buildMessage(9)]);
  expect(read().messages.map(getId)).toEqual(['9']);
});

test('ends the selection of messages when the user jumps to a message in another chat', () => {
  open({ loaded: [8, 9] });
  store.dispatch(toggleSelectedMessageId('9'));
  const jump = (conversationKey: string) =>
    store.dispatch(
      openConversationToSpecificMessage({
        conversationKey,
        messageIdToNavigateTo: '2',
        shouldHighlightMessage: true,
        initialMessages: [],
        initialQuotes: [],
      }),
    );
  // A jump within the same chat keeps the selection. The selected ids belong to 'amaka', so they
  // would make no sense in 'bisi'.
  jump('amaka');
  expect(read().selectedMessageIds).toEqual(['9']);
  jump('bisi');
  expect(read().selectedMessageIds).toEqual([]);
});

test('closes the open chat and its panel when the user deletes the chat, but no other chat', () => {
  open({ loaded: [8] });
  store.dispatch(openRightPanel());
  // Deleting another chat comes first, to show that the id is compared before anything is closed.
  tell('chatDeleted', 'bisi');
  expect(read()).toMatchObject({ selectedConversation: 'amaka', showRightPanel: true });
  tell('chatDeleted', 'amaka');
  expect(read()).toMatchObject({ selectedConversation: undefined, showRightPanel: false });
});

test('keeps the draft of a reply when its chat is closed', () => {
  open({ loaded: [8] });
  store.dispatch(quoteMessage({ convoId: 'amaka', id: '8' } as QuotedMessageDraft));
  // Only the view is closed. The draft is stored by chat, so it is there when the chat is opened
  // again.
  store.dispatch(resetConversationExternal());
  expect(read().quotedMessageByConversation.amaka?.id).toBe('8');
});

test('opening the same chat again keeps the focus of the composer and the list of people to mention', () => {
  const members = [{ id: 'bisi', display: 'Bisi' }];
  const reopen = (conversationKey: string) =>
    store.dispatch(
      openConversationExternal({ conversationKey, initialMessages: [], initialQuotes: [] }),
    );
  reopen('amaka');
  store.dispatch(updateMentionsMembers(members));
  store.dispatch(setIsCompositionTextAreaFocused(true));
  // Compare with the next call: only a different chat clears the people to mention and the focus.
  reopen('amaka');
  expect(read()).toMatchObject({ mentionMembers: members, isCompositionTextAreaFocused: true });
  reopen('bisi');
  expect(read()).toMatchObject({ mentionMembers: [], isCompositionTextAreaFocused: false });
});

/**
 * Closes the current chat first. Otherwise opening 'amaka' twice would count as opening the same
 * chat again, which keeps some of its state. `newest` defaults to the last loaded message, so it
 * has to come after `loaded` in the pattern. A higher value stands for messages that aren't loaded
 * yet.
 */
function open({
  id = 'amaka',
  loaded = [] as number[],
  newest = loaded.at(-1),
}: {
  id?: string;
  loaded?: number[];
  newest?: number;
}) {
  store.dispatch(resetConversationExternal());
  store.dispatch(
    openConversationExternal({
      conversationKey: id,
      initialMessages: loaded.map(time => buildMessage(time)),
      initialQuotes: [],
      oldestMessageId: '1',
      mostRecentMessageId: String(newest),
    }),
  );
}

function buildChat(id: string, more?: Partial<ConversationModelProps>): ConversationModelProps {
  return { id, activeAt: 1, type: 'private', isPrivate: true, ...more };
}

/**
 * Derives the id from the time, so 0.5 gives a message '0.5' that is older than '1'. The sender is
 * the chat itself, as for an incoming message in a private chat.
 */
function buildMessage(time: number, convoId = 'amaka'): MessageModelProps {
  return {
    propsForMessage: {
      id: String(time),
      convoId,
      timestamp: time,
      sender: convoId,
      direction: 'incoming',
    },
    messageType: 'regular-message',
    isControlMessage: false,
  };
}

function getId(message: MessageModelProps): string {
  return message.propsForMessage.id;
}
