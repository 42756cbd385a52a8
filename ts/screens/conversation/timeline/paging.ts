/** Loads more messages long before the user scrolls to them, and unloads those far out of view. */
import {
  fetchBottomMessagesForConversation,
  fetchTopMessagesForConversation,
} from '../../../store/conversations/fetch_page';
import { farMessagesDropped } from '../../../store/conversations/slice';
import {
  getSortedMessagesTypesOfSelectedConversation,
  type MessageMarks,
} from '../../../store/messages/list';
import type { InboxStore } from '../../../store/store';
import { findLastAbove, getMessageElements, getMessageId } from './message_elements';

/** How far ahead messages are loaded, in heights of the view. */
const FETCHED_AHEAD = 2;
/** An open chat can receive thousands of messages. Above this number, those far out of view are unloaded. */
const MOST_LOADED = 300;
/**
 * Messages are loaded at least this far ahead. One quick turn of the mouse wheel can scroll a small window by
 * several times its height.
 */
const FETCHED_AHEAD_PX = 2500;

export function fetchWhatIsNear(
  { dispatch, getState }: InboxStore,
  container: HTMLElement,
  drawn: MessageMarks[],
): void {
  const { selectedConversation, oldestMessageId, mostRecentMessageId, ...others } =
    getState().conversations;
  // Wait until the messages that were loaded last are drawn.
  const isAllDrawn = drawn === getSortedMessagesTypesOfSelectedConversation(getState());
  if (!selectedConversation || others.areMoreMessagesBeingFetched || !isAllDrawn) return;
  const newest = drawn.at(0)?.messageId;
  const oldest = drawn.at(-1)?.messageId;
  if (!newest || !oldest) return;
  const { scrollTop, scrollHeight, clientHeight } = container;
  const near = Math.max(FETCHED_AHEAD * clientHeight, FETCHED_AHEAD_PX);
  const isNearEnd = scrollHeight - clientHeight - scrollTop < near;
  const request = () => ({
    conversationKey: selectedConversation,
    messageIdsToKeep: findNearMessages(container, near),
  });
  if (scrollTop < near && oldest !== oldestMessageId) {
    dispatch(fetchTopMessagesForConversation({ ...request(), oldTopMessageId: oldest }));
  } else if (isNearEnd && newest !== mostRecentMessageId) {
    dispatch(fetchBottomMessagesForConversation({ ...request(), oldBottomMessageId: newest }));
  } else if (drawn.length > MOST_LOADED) {
    const nearMessages = findNearMessages(container, near);
    // Unload many messages at once. Unloading a few at a time would redraw the list with each new message.
    if (nearMessages.length < drawn.length / 2) dispatch(farMessagesDropped(nearMessages));
  }
}

/**
 * Returns the ids of the messages to keep: those in view, and those at most twice `near` pixels outside the
 * view. If a voice note is playing further away, also returns the messages up to it and to the next one, which
 * may follow automatically. Otherwise it would stop.
 */
function findNearMessages(container: HTMLElement, near: number): string[] {
  const { top, bottom } = container.getBoundingClientRect();
  const elements = getMessageElements(container);
  const messages = Array.from(elements);
  const sound = [...container.querySelectorAll('audio')].find(audio => !audio.paused);
  const playing = sound ? messages.findIndex(message => message.contains(sound)) : undefined;
  const first = Math.max(findLastAbove(elements, top - 2 * near), 0);
  const last = findLastAbove(elements, bottom + 2 * near);
  return messages
    .slice(Math.min(first, playing ?? first), Math.max(last, (playing ?? last) + 1) + 1)
    .map(getMessageId);
}
