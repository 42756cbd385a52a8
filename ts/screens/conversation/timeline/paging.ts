/** Fetches more messages long before the reader gets to them, and lets go of those far behind him. */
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

/** In heights of the view. */
const FETCHED_AHEAD = 2;
/** An open chat can get thousands of messages without anybody scrolling. */
const MOST_LOADED = 300;
/** A quick turn of the wheel passes several small views at once. */
const FETCHED_AHEAD_PX = 2500;

export function fetchWhatIsNear(
  { dispatch, getState }: InboxStore,
  container: HTMLElement,
  drawn: MessageMarks[],
): void {
  const { selectedConversation, oldestMessageId, mostRecentMessageId, ...others } =
    getState().conversations;
  // what the last page has brought may still be on its way into the list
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
    // dropping a few at a time would draw the list anew with each message
    if (nearMessages.length < drawn.length / 2) dispatch(farMessagesDropped(nearMessages));
  }
}

/** Those that lie twice as far away as the ones that are fetched can go. */
function findNearMessages(container: HTMLElement, near: number): string[] {
  const { top, bottom } = container.getBoundingClientRect();
  const elements = getMessageElements(container);
  const first = findLastAbove(elements, top - 2 * near);
  const last = findLastAbove(elements, bottom + 2 * near);
  return Array.from(elements)
    .slice(Math.max(first, 0), last + 1)
    .map(getMessageId);
}
