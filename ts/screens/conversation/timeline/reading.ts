/** What has been in view of somebody who looks at the window is read. */
import { markConversationRead } from '../../../messaging/conversations/read_state';
import { ConvoHub } from '../../../messaging/conversations/registry';
import {
  markConversationFullyRead,
  showScrollToBottomButton,
} from '../../../store/conversations/slice';
import { getSortedMessagesOfSelectedConversation } from '../../../store/messages/list';
import { getIsAppFocused } from '../../../store/section/selectors';
import type { InboxStore } from '../../../store/store';
import { findMessageElement } from './message_elements';

/** Tells whether the end of the conversation is in view, and somebody there to see it. */
export function noteWhatIsSeen(
  { dispatch, getState }: InboxStore,
  container: HTMLElement,
): boolean {
  const state = getState();
  const { selectedConversation, mostRecentMessageId, showScrollButton } = state.conversations;
  if (!selectedConversation || !getIsAppFocused(state)) return false;
  const seen = getSortedMessagesOfSelectedConversation(state).find(({ propsForMessage }) =>
    isSeen(findMessageElement(propsForMessage.id), container),
  )?.propsForMessage;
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

/** Half of it, or as much as there is room for half of. */
function isSeen(element: HTMLElement | null, container: HTMLElement): boolean {
  if (!element) return false;
  const [message, view] = [element.getBoundingClientRect(), container.getBoundingClientRect()];
  const visible = Math.min(message.bottom, view.bottom) - Math.max(message.top, view.top);
  return visible > 0 && visible >= Math.min(message.height, view.height) / 2;
}
