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
import { findLastAbove, getMessageElements, getMessageId } from './message_elements';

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
  const seen = getLoadedMessage(state, findNewestSeen(container))?.propsForMessage;
  if (!seen) return false;
  const isAtEnd = seen.id === mostRecentMessageId;
  if (showScrollButton === isAtEnd) dispatch(showScrollToBottomButton(!isAtEnd));
  if (seen.isUnread) {
    const convo = ConvoHub.use().get(selectedConversation);
    const newestUnreadDate = seen.serverTimestamp || seen.timestamp;
    if (convo) markConversationRead(convo, { newestUnreadDate });
  }
  if (isAtEnd && seen.isUnread) dispatch(markConversationFullyRead(selectedConversation));
  return isAtEnd;
}

function findNewestSeen(container: HTMLElement): string | undefined {
  const view = container.getBoundingClientRect();
  const elements = getMessageElements(container);
  for (let index = findLastAbove(elements, view.bottom); index >= 0; index -= 1) {
    const message = elements[index].getBoundingClientRect();
    if (isSeen(message, view)) return getMessageId(elements[index]);
    if (message.bottom < view.top) return undefined;
  }
  return undefined;
}

/** Half of it, or as much of it as fills half of the view. */
function isSeen(message: DOMRect, view: DOMRect): boolean {
  const visible = Math.min(message.bottom, view.bottom) - Math.max(message.top, view.top);
  return visible > 0 && visible >= Math.min(message.height, view.height) / 2;
}
