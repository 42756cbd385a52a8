/** Adds messages to the loaded range of the open conversation, and removes them. */
import type { MessageModelProps } from '../../shared/message_records';
import type { MessageWindow } from './load_window';
import { compareNewestFirst, getSortTime } from './message_order';
import type { ConversationsSliceState } from './state';

export function applyMessage(state: ConversationsSliceState, message: MessageModelProps): void {
  const { id, convoId, timestamp, sender } = message.propsForMessage;
  if (convoId !== state.selectedConversation) return;
  if (timestamp && sender) replaceQuoted(state, message);

  const reachesStart = isLoaded(state, state.oldestMessageId);
  const reachesEnd = isLoaded(state, state.mostRecentMessageId);
  const index = findLoaded(state, id);
  const time = getSortTime(message);
  if (index >= 0) {
    const hasMoved = getSortTime(state.messages[index]) !== time;
    state.messages[index] = message;
    // If its corrected time puts this message before or after all others, messages in between may not be
    // loaded. Unload this one, too, so that there is no gap. It is loaded again together with them.
    if (hasMoved && isApart(state, time, { reachesStart, reachesEnd })) {
      state.messages.splice(index, 1);
    }
  } else if (state.messages.every(one => getSortTime(one) < time)) {
    // If newer messages aren't loaded yet, adding this one would leave a gap.
    if (!reachesEnd) return;
    if (state.showScrollButton) {
      state.mostRecentMessageId = id;
      return;
    }
    state.messages.push(message);
  } else {
    // Skip the message if it belongs to the older messages that aren't loaded yet. It will be loaded together
    // with them.
    if (!reachesStart && state.messages.every(one => getSortTime(one) > time)) return;
    state.messages.push(message);
  }
  if (reachesStart) state.oldestMessageId = findOldest(state.messages);
  if (reachesEnd) state.mostRecentMessageId = findNewest(state.messages);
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
  if (!replaceQuoted(state, message)) state.quotedMessages.push(message);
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

function replaceQuoted(state: ConversationsSliceState, message: MessageModelProps): boolean {
  const { timestamp } = message.propsForMessage;
  const quotedMessagesInStore = state.quotedMessages;
  const { foundAt } = lookupQuoteInStore({ timestamp, quotedMessagesInStore });
  if (foundAt >= 0) quotedMessagesInStore[foundAt] = message;
  return foundAt >= 0;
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

/**
 * Returns true if this is the time of the first or last loaded message, and the conversation goes on beyond
 * it.
 */
function isApart(
  { messages }: ConversationsSliceState,
  time: number,
  { reachesStart, reachesEnd }: { reachesStart: boolean; reachesEnd: boolean },
): boolean {
  if (messages.length === 1) return false;
  const isFirst = messages.every(one => getSortTime(one) >= time);
  const isLast = messages.every(one => getSortTime(one) <= time);
  return (isFirst && !reachesStart) || (isLast && !reachesEnd);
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
