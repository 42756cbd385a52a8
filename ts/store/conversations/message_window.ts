/** Adds messages to the loaded range of the open conversation, and removes them. */
import { current } from '@reduxjs/toolkit';
import partition from 'lodash/partition.js';
import type { MessageModelProps } from '../../shared/message_records';
import type { MessageWindow } from './load_window';
import { compareNewestFirst, getSortTime } from './message_order';
import type { ConversationsSliceState } from './state';

/**
 * When more messages arrive at once, only the first of them are added, as many as a newly opened chat has. The
 * others are loaded when the user scrolls near them.
 */
const MOST_ADDED = 60;

/**
 * Adds new messages and replaces changed ones. Each change costs the same however many messages are loaded,
 * because a community can report thousands at once.
 */
export function applyMessages(state: ConversationsSliceState, changed: MessageModelProps[]): void {
  const ofChat = changed.filter(one => one.propsForMessage.convoId === state.selectedConversation);
  if (ofChat.length === 0) return;
  replaceQuoted(state, ofChat);

  const reachesStart = isLoaded(state, state.oldestMessageId);
  const reachesEnd = isLoaded(state, state.mostRecentMessageId);
  const loaded = current(state.messages);
  const places = new Map(loaded.map(({ propsForMessage }, index) => [propsForMessage.id, index]));
  const times = loaded.map(getSortTime);
  const [first, last] = [Math.min(...times), Math.max(...times)];
  // Messages between this one and the loaded ones may not be loaded. Leave it out, so that there is no gap. It
  // is loaded later, together with them.
  const isApart = (message: MessageModelProps) => {
    const time = getSortTime(message);
    return (time < first && !reachesStart) || (time > last && !reachesEnd);
  };

  const [known, others] = partition(ofChat, one => places.has(one.propsForMessage.id));
  for (const message of known) state.messages[places.get(message.propsForMessage.id)!] = message;
  const moved = new Set(known.filter(isApart).map(one => one.propsForMessage.id));
  if (moved.size > 0 && moved.size < loaded.length) {
    state.messages = state.messages.filter(one => !moved.has(one.propsForMessage.id));
  }
  const [late, newest] = partition(
    others.filter(one => !isApart(one)),
    one => getSortTime(one) <= last,
  );
  newest.sort((one, other) => compareNewestFirst(other, one));
  const shown = newest.slice(0, state.showScrollButton ? 0 : MOST_ADDED);
  state.messages.push(...late, ...shown);
  if (reachesStart) state.oldestMessageId = findOldest(state.messages);
  if (reachesEnd) {
    const isComplete = shown.length === newest.length;
    state.mostRecentMessageId = isComplete
      ? findNewest(state.messages)
      : newest.at(-1)!.propsForMessage.id;
  }
}

export function removeMessage(state: ConversationsSliceState, messageId: string): void {
  const index = findLoaded(state, messageId);
  if (index >= 0) {
    state.messages.splice(index, 1);
    if (state.firstUnreadMessageId === messageId) state.firstUnreadMessageId = null;
    // Reset the scroll button, because new messages are not added while it is shown.
    if (state.messages.length === 0) state.showScrollButton = false;
  }
  // If a loaded message quotes this one, `quotedMessages` has a copy of it. Remove that, too.
  if (state.quotedMessages.some(quoted => quoted.propsForMessage.id === messageId)) {
    state.quotedMessages = state.quotedMessages.filter(
      quoted => quoted.propsForMessage.id !== messageId,
    );
  }
  if (state.selectedMessageIds.includes(messageId)) {
    state.selectedMessageIds = state.selectedMessageIds.filter(id => id !== messageId);
  }
  // Find the conversation's new first or last message. It is unknown if the removed message was not loaded.
  const wasLoaded = index >= 0;
  if (state.oldestMessageId === messageId) {
    state.oldestMessageId = wasLoaded ? findOldest(state.messages) : null;
  }
  if (state.mostRecentMessageId === messageId) {
    state.mostRecentMessageId = wasLoaded ? findNewest(state.messages) : null;
  }
}

/** Removes all messages from the store after their conversation was cleared. */
export function removeAllMessages(state: ConversationsSliceState): void {
  Object.assign(state, {
    messages: [],
    quotedMessages: [],
    selectedMessageIds: [],
    firstUnreadMessageId: null,
    oldestMessageId: null,
    mostRecentMessageId: null,
    showScrollButton: false,
  });
}

/** Adds a page. Messages that are already loaded stay the same objects, so they aren't drawn again. */
export function joinPage(
  state: ConversationsSliceState,
  page: MessageWindow,
  idsToKeep: string[],
): void {
  const kept = filterLoaded(state, idsToKeep);
  // None of the loaded messages stays, so move the timeline to the new ones.
  if (kept.length === 0) state.openings += 1;
  state.messages = addMissing(kept, page.messagesProps);
  state.oldestMessageId = page.oldestMessageId;
  state.mostRecentMessageId = page.mostRecentMessageId;
  state.quotedMessages = addMissing(state.quotedMessages, page.quotedMessagesProps);
  dropUnusedQuotes(state);
}

/** Drops all loaded messages except these. The others are fetched again when the user scrolls near them. */
export function keepMessages(state: ConversationsSliceState, idsToKeep: string[]): void {
  state.messages = filterLoaded(state, idsToKeep);
  dropUnusedQuotes(state);
}

/** Adds the quoted message, or replaces its earlier copy. */
export function addQuoted(state: ConversationsSliceState, message: MessageModelProps): void {
  const { timestamp } = message.propsForMessage;
  const quotedMessagesInStore = state.quotedMessages;
  const { foundAt } = lookupQuoteInStore({ timestamp, quotedMessagesInStore });
  if (foundAt >= 0) state.quotedMessages[foundAt] = message;
  else state.quotedMessages.push(message);
}

export function lookupQuoteInStore({
  timestamp,
  quotedMessagesInStore,
}: {
  timestamp: number;
  quotedMessagesInStore: MessageModelProps[];
}): { foundAt: number; foundProps: MessageModelProps | undefined } {
  const foundAt = quotedMessagesInStore.findIndex(
    quoted => quoted.propsForMessage.timestamp === timestamp,
  );
  return { foundAt, foundProps: quotedMessagesInStore[foundAt] };
}

function replaceQuoted(state: ConversationsSliceState, changed: MessageModelProps[]): void {
  const byTime = new Map(
    changed
      .filter(({ propsForMessage }) => propsForMessage.timestamp && propsForMessage.sender)
      .map(message => [message.propsForMessage.timestamp, message]),
  );
  state.quotedMessages.forEach((quoted, index) => {
    const message = byTime.get(quoted.propsForMessage.timestamp);
    if (message) state.quotedMessages[index] = message;
  });
}

function addMissing(known: MessageModelProps[], more: MessageModelProps[]): MessageModelProps[] {
  const ids = new Set(known.map(message => message.propsForMessage.id));
  return [...known, ...more.filter(message => !ids.has(message.propsForMessage.id))];
}

/**
 * Returns the loaded messages with these ids and all those between them, since a message may have arrived
 * there after the ids were chosen.
 */
function filterLoaded({ messages }: ConversationsSliceState, ids: string[]): MessageModelProps[] {
  const wanted = new Set(ids);
  const named = messages.filter(message => wanted.has(message.propsForMessage.id));
  const times = named.map(getSortTime);
  const [first, last] = [Math.min(...times), Math.max(...times)];
  return messages.filter(message => {
    const time = getSortTime(message);
    return time >= first && time <= last;
  });
}

function dropUnusedQuotes(state: ConversationsSliceState): void {
  const quotedTimes = new Set(state.messages.map(one => one.propsForMessage.quote?.timestamp));
  state.quotedMessages = state.quotedMessages.filter(quoted =>
    quotedTimes.has(quoted.propsForMessage.timestamp),
  );
}

function findLoaded({ messages }: ConversationsSliceState, id: string | null): number {
  return messages.findIndex(message => message.propsForMessage.id === id);
}

/**
 * Returns true if the message is loaded. Also returns true if no messages are loaded at all, because then the
 * conversation is empty.
 */
function isLoaded(state: ConversationsSliceState, id: string | null): boolean {
  return state.messages.length === 0 || findLoaded(state, id) >= 0;
}

function findOldest(messages: MessageModelProps[]): string | null {
  return findFirst(messages, (one, other) => compareNewestFirst(other, one));
}

function findNewest(messages: MessageModelProps[]): string | null {
  return findFirst(messages, compareNewestFirst);
}

function findFirst(
  messages: MessageModelProps[],
  compare: (one: MessageModelProps, other: MessageModelProps) => number,
): string | null {
  if (messages.length === 0) return null;
  return messages.reduce((first, one) => (compare(one, first) < 0 ? one : first)).propsForMessage
    .id;
}
