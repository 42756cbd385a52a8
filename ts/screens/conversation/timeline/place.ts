/**
 * Where in its messages a conversation is shown. What the reader looks at stays where it is, whatever
 * comes, goes or grows around it. The browser sees to that, but for the two ends of the list.
 */
import { type RefObject, useLayoutEffect, useRef } from 'react';
import { useStore } from 'react-redux';
import type { ConversationsSliceState } from '../../../store/conversations/state';
import { useAppSelector } from '../../../store/hooks';
import { getSortedMessagesTypesOfSelectedConversation } from '../../../store/messages/list';
import { getIsAppFocused } from '../../../store/section/selectors';
import type { InboxStore } from '../../../store/store';
import { findMessageElement } from './message_elements';
import { fetchWhatIsNear } from './paging';
import { noteWhatIsSeen } from './reading';

/** Somebody who is that near to the end wants to be there. */
const END_PX = 5;
const SPACE_ABOVE_PX = 50;

export function usePlace(container: RefObject<HTMLDivElement | null>): void {
  const store = useStore() as InboxStore;
  const openings = useAppSelector(state => state.conversations.openings);
  const isFocused = useAppSelector(getIsAppFocused);
  const marks = useAppSelector(getSortedMessagesTypesOfSelectedConversation);
  const mostRecentMessageId = useAppSelector(state => state.conversations.mostRecentMessageId);
  const isAtEnd = useRef(true);
  /** before the message that comes now */
  const isAllRead = useRef(true);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each opening has a place of its own
  useLayoutEffect(() => {
    const { conversations } = store.getState();
    isAllRead.current = !conversations.firstUnreadMessageId;
    goToStart(container.current!, conversations);
    isAtEnd.current = isScrolledToEnd(container.current!);
  }, [container, store, openings]);

  useLayoutEffect(() => {
    const view = container.current!;
    const onScroll = () => {
      isAtEnd.current = isScrolledToEnd(view);
      lookAround();
    };
    const lookAround = () => {
      if (noteWhatIsSeen(store, view)) isAllRead.current = true;
      fetchWhatIsNear(store, view);
    };
    const observer = new ResizeObserver(() => {
      if (isAtEnd.current && isAllRead.current) view.scrollTop = view.scrollHeight;
      lookAround();
    });
    observer.observe(view);
    observer.observe(view.firstElementChild!);
    view.addEventListener('scroll', onScroll, { passive: true });
    return () => {
      observer.disconnect();
      view.removeEventListener('scroll', onScroll);
    };
  }, [container, store]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: these are what changes the answers
  useLayoutEffect(() => {
    const view = container.current!;
    if (isAtEnd.current && isAllRead.current) view.scrollTop = view.scrollHeight;
    if (noteWhatIsSeen(store, view)) isAllRead.current = true;
    else if (!isFocused && isNewestUnread(store)) isAllRead.current = false;
    fetchWhatIsNear(store, view);
  }, [container, store, marks, mostRecentMessageId, isFocused]);
}

function isScrolledToEnd({ scrollTop, scrollHeight, clientHeight }: HTMLElement): boolean {
  return scrollHeight - clientHeight - scrollTop <= END_PX;
}

function isNewestUnread(store: InboxStore): boolean {
  const { messages, mostRecentMessageId } = store.getState().conversations;
  const newest = messages.find(message => message.propsForMessage.id === mostRecentMessageId);
  return Boolean(newest?.propsForMessage.isUnread);
}

/** At the message of a jump, else where reading has stopped, else at the end. */
function goToStart(
  view: HTMLElement,
  { animateQuotedMessageId, firstUnreadMessageId }: ConversationsSliceState,
): void {
  const target = findMessageElement(animateQuotedMessageId ?? firstUnreadMessageId ?? '');
  if (!target) {
    view.scrollTop = view.scrollHeight;
    return;
  }
  const [message, visible] = [target.getBoundingClientRect(), view.getBoundingClientRect()];
  const toTop = message.top - visible.top;
  const toMiddle = toTop + (message.height - visible.height) / 2;
  view.scrollTop += (animateQuotedMessageId ? toTop : toMiddle) - SPACE_ABOVE_PX;
}
