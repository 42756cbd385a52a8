/** Fetches more messages long before the reader gets to them, and lets go of those far behind him. */
import {
  fetchBottomMessagesForConversation,
  fetchTopMessagesForConversation,
} from '../../../store/conversations/fetch_page';
import { getSortedMessagesOfSelectedConversation } from '../../../store/messages/list';
import type { InboxStore } from '../../../store/store';
import { findLastAbove, getMessageElements, getMessageId } from './message_elements';

/** In heights of the view. */
const FETCHED_AHEAD = 2;
const KEPT_AROUND = 4;

export function fetchWhatIsNear({ dispatch, getState }: InboxStore, container: HTMLElement): void {
  const { selectedConversation, oldestMessageId, mostRecentMessageId, ...others } =
    getState().conversations;
  const messages = getSortedMessagesOfSelectedConversation(getState());
  if (!selectedConversation || others.areMoreMessagesBeingFetched || messages.length === 0) return;
  const { scrollTop, scrollHeight, clientHeight } = container;
  const near = FETCHED_AHEAD * clientHeight;
  const isNearEnd = scrollHeight - clientHeight - scrollTop < near;
  const newest = messages[0].propsForMessage.id;
  const oldest = messages[messages.length - 1].propsForMessage.id;
  const request = (anchor: string) => ({
    conversationKey: selectedConversation,
    messageIdsToKeep: [anchor, ...findNearMessages(container)],
  });
  if (scrollTop < near && oldest !== oldestMessageId) {
    dispatch(fetchTopMessagesForConversation({ ...request(oldest), oldTopMessageId: oldest }));
  } else if (isNearEnd && newest !== mostRecentMessageId) {
    dispatch(
      fetchBottomMessagesForConversation({ ...request(newest), oldBottomMessageId: newest }),
    );
  }
}

function findNearMessages(container: HTMLElement): string[] {
  const { top, bottom, height } = container.getBoundingClientRect();
  const elements = getMessageElements(container);
  const first = findLastAbove(elements, top - KEPT_AROUND * height);
  const last = findLastAbove(elements, bottom + KEPT_AROUND * height);
  return Array.from(elements)
    .slice(Math.max(first, 0), last + 1)
    .map(getMessageId);
}
