/** What has been in view of somebody who looks at the window is read. */
import { markConversationRead } from '../../../messaging/conversations/read_state';
import { ConvoHub } from '../../../messaging/conversations/registry';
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

/** Tells whether the end of the conversation is in view, and somebody there to see it. */
export function noteWhatIsSeen(
  { dispatch, getState }: InboxStore,
  container: HTMLElement,
): boolean {
  const state = getState();
  const { selectedConversation, mostRecentMessageId, showScrollButton } = state.conversations;
  if (!selectedConversation || !getIsAppFocused(state)) return false;
  // in a small window the list of chats takes its place
  if (!container.checkVisibility({ visibilityProperty: true })) return false;
  const seen = findSeen(container).flatMap(
    id => getLoadedMessage(state, id)?.propsForMessage ?? [],
  );
  if (seen.length === 0) return false;
  const newestId = mostRecentMessageId ?? '';
  const isAtEnd = seen[0].id === newestId;
  // one that is still to be drawn comes into view by itself
  const isNewestToCome = getLoadedMessage(state, newestId) && !findMessageElement(newestId);
  if (showScrollButton === isAtEnd && !isNewestToCome) {
    dispatch(showScrollToBottomButton(!isAtEnd));
  }
  // while we wrote the newest one, others may have written before it
  const unread = seen.find(message => message.isUnread);
  if (unread) {
    const convo = ConvoHub.use().get(selectedConversation);
    // at the end, also what has come and is still to be drawn
    const { serverTimestamp, timestamp } = isAtEnd ? seen[0] : unread;
    if (convo) markConversationRead(convo, { newestUnreadDate: serverTimestamp || timestamp });
    if (isAtEnd) dispatch(markConversationFullyRead(selectedConversation));
  }
  return isAtEnd;
}

/** The ids of the messages in view, the newest first. */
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

/** Half of it, or as much of it as fills half of the view. */
function isSeen(message: DOMRect, view: DOMRect): boolean {
  const visible = Math.min(message.bottom, view.bottom) - Math.max(message.top, view.top);
  return visible > 0 && visible >= Math.min(message.height, view.height) / 2;
}
