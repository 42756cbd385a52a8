/** Fetches more messages long before the reader gets to them, and lets go of those far behind him. */
import {
  fetchBottomMessagesForConversation,
  fetchTopMessagesForConversation,
} from '../../../store/conversations/fetch_page';
import { getSortedMessagesOfSelectedConversation } from '../../../store/messages/list';
import type { InboxStore } from '../../../store/store';
import { findMessageElement } from './message_elements';

/** In heights of the view. */
const FETCHED_AHEAD = 2;
const KEPT_AROUND = 4;

export function fetchWhatIsNear({ dispatch, getState }: InboxStore, container: HTMLElement): void {
  const { conversations } = getState();
  const { selectedConversation: conversationKey, areMoreMessagesBeingFetched } = conversations;
  const ids = getSortedMessagesOfSelectedConversation(getState()).map(
    message => message.propsForMessage.id,
  );
  if (!conversationKey || areMoreMessagesBeingFetched || ids.length === 0) return;
  const { scrollTop, scrollHeight, clientHeight } = container;
  const near = FETCHED_AHEAD * clientHeight;
  const [newest, oldest] = [ids[0], ids[ids.length - 1]];
  const isNearEnd = scrollHeight - clientHeight - scrollTop < near;
  const request = () => ({ conversationKey, messageIdsToKeep: findNearMessages(ids, container) });
  if (scrollTop < near && oldest !== conversations.oldestMessageId) {
    dispatch(fetchTopMessagesForConversation({ ...request(), oldTopMessageId: oldest }));
  } else if (isNearEnd && newest !== conversations.mostRecentMessageId) {
    dispatch(fetchBottomMessagesForConversation({ ...request(), oldBottomMessageId: newest }));
  }
}

function findNearMessages(ids: string[], container: HTMLElement): string[] {
  const view = container.getBoundingClientRect();
  const distance = KEPT_AROUND * view.height;
  return ids.filter(id => {
    const place = findMessageElement(id)?.getBoundingClientRect();
    return place && place.bottom > view.top - distance && place.top < view.bottom + distance;
  });
}
