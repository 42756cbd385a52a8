import { useEffect } from 'react';
import { useStore } from 'react-redux';
import { useUnreadCount } from '../../../store/conversations/hooks';
import { getSortedMessagesOfSelectedConversation } from '../../../store/messages/list';
import type { InboxStore } from '../../../store/store';
import { releaseUnread } from '../feelings/release_unread';

/** Leaves time to load the messages and to look at them. */
const DELAY_MS = 650;

/** Plays the emoji and effects of unread messages when their conversation is opened. */
export function useUnreadReleaseOnOpen(convoId: string | undefined): void {
  const { getState } = useStore() as InboxStore;
  const unreadCount = useUnreadCount(convoId);
  // biome-ignore lint/correctness/useExhaustiveDependencies: plays only what was unread at the opening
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
