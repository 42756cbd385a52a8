/** Marks messages as read that were in view while the window had the focus. */
import { markConversationRead } from '../../../messaging/conversations/read_state';
import { ConvoHub } from '../../../messaging/conversations/registry';
import { getSortTime } from '../../../store/conversations/message_order';
import {
  markConversationFullyRead,
  showScrollToBottomButton,
} from '../../../store/conversations/slice';
import { getLoadedMessage } from '../../../store/messages/list';
import { getIsAppFocused } from '../../../store/section/selectors';
import type { InboxStore } from '../../../store/store';
import {
  findLastAbove,
  findMessageElement,
  getMessageElements,
  getMessageId,
} from './message_elements';

/**
 * Marks the messages in view as read if the window has the focus, and returns the time of the newest of them.
 * Shows or hides the button for scrolling to the end.
 */
export function noteWhatIsSeen(
  { dispatch, getState }: InboxStore,
  container: HTMLElement,
): number | undefined {
  const state = getState();
  const { selectedConversation, mostRecentMessageId, firstUnreadMessageId, showScrollButton } =
    state.conversations;
  // The messages may be hidden, because a small window can show the list of chats in their place.
  const isVisible = container.checkVisibility({ visibilityProperty: true });
  if (!selectedConversation || !isVisible) return undefined;
  const seen = findSeen(container).flatMap(id => getLoadedMessage(state, id) ?? []);
  if (seen.length === 0) return undefined;
  const newest = seen[0].propsForMessage;
  const newestId = mostRecentMessageId ?? '';
  const isAtEnd = newest.id === newestId;
  // If the newest message is loaded but not drawn yet, it will scroll into view, so don't show the button for
  // scrolling to the end.
  const isNewestToCome = getLoadedMessage(state, newestId) && !findMessageElement(newestId);
  if (showScrollButton === isAtEnd && !isNewestToCome) {
    dispatch(showScrollToBottomButton(!isAtEnd));
  }
  if (!getIsAppFocused(state)) return undefined;
  // Look for an unread message, since the newest one may be our own.
  const unread = seen.find(({ propsForMessage }) => propsForMessage.isUnread)?.propsForMessage;
  if (unread) {
    const convo = ConvoHub.use().get(selectedConversation);
    // If the newest message is visible, also mark messages as read that have arrived but are not drawn yet.
    const { serverTimestamp, timestamp } = isAtEnd ? newest : unread;
    if (convo) markConversationRead(convo, { newestUnreadDate: serverTimestamp || timestamp });
  }
  // This also removes the line "Unread messages", which is still there if another device has read them.
  if (isAtEnd && (unread || firstUnreadMessageId)) {
    dispatch(markConversationFullyRead(selectedConversation));
  }
  return getSortTime(seen[0]);
}

/** Returns the ids of the messages in view, the newest first. */
function findSeen(container: HTMLElement): string[] {
  const view = container.getBoundingClientRect();
  const elements = getMessageElements(container);
  const seen: string[] = [];
  for (let index = findLastAbove(elements, view.bottom); index >= 0; index -= 1) {
    const message = elements[index].getBoundingClientRect();
    if (message.bottom < view.top) break;
    if (isSeen(message, view)) seen.push(getMessageId(elements[index]));
  }
  return seen;
}

/** Returns true if half of the message is visible, or if it fills half of the view. */
function isSeen(message: DOMRect, view: DOMRect): boolean {
  const visible = Math.min(message.bottom, view.bottom) - Math.max(message.top, view.top);
  return visible > 0 && visible >= Math.min(message.height, view.height) / 2;
}
