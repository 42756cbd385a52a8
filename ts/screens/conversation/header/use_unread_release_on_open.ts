import { useEffect } from 'react';
import { useStore } from 'react-redux';
import { useUnreadCount } from '../../../store/conversations/hooks';
import { getSortedMessagesOfSelectedConversation } from '../../../store/messages/list';
import type { InboxStore } from '../../../store/store';
import { releaseUnread } from '../feelings/release_unread';

/** Until the messages are there and have been looked at. */
const DELAY_MS = 650;

/** Whoever opens a conversation sees what has been felt there meanwhile. */
export function useUnreadReleaseOnOpen(convoId: string | undefined): void {
  const { getState } = useStore() as InboxStore;
  const unreadCount = useUnreadCount(convoId);
  // biome-ignore lint/correctness/useExhaustiveDependencies: soon they are read, and others come
  useEffect(() => {
    if (unreadCount === 0) return;
    const timer = setTimeout(() => {
      const texts = getSortedMessagesOfSelectedConversation(getState())
        .filter(({ propsForMessage }) => propsForMessage.direction === 'incoming')
        .slice(0, unreadCount)
        .map(({ propsForMessage }) => propsForMessage.text ?? '');
      releaseUnread(texts.reverse());
    }, DELAY_MS);
    return () => clearTimeout(timer);
  }, [convoId]);
}
