import { type MouseEvent, memo } from 'react';
import {
  useConversationUsernameWithFallback,
  useIsForcedUnreadWithoutUnreadMsg,
  useIsMe,
  useIsPrivate,
  useLastMessage,
  useUnreadCount,
} from '../../store/conversations/hooks';
import { openConversationWithMessages } from '../../store/conversations/open_conversation';
import { useAppSelector } from '../../store/hooks';
import styles from './chats.module.css';

export const CHAT_ROW_HEIGHT = 76;
const MOST_UNREAD = 999;

interface ZeltoChatRowProps {
  conversationId: string;
  /** its place in the list */
  top: number;
  onContextMenu: (event: MouseEvent, conversationId: string) => void;
}

export const ZeltoChatRow = memo(function ZeltoChatRow({
  conversationId,
  top,
  onContextMenu,
}: ZeltoChatRowProps) {
  const name = useConversationUsernameWithFallback(true, conversationId);
  const title = useIsMe(conversationId) ? 'Note to Self' : name;
  const nothingYet = useIsPrivate(conversationId) ? 'Say hi 👋' : 'No messages yet';
  const preview = useLastMessage(conversationId)?.text || nothingYet;
  const unreadCount = useUnreadCount(conversationId);
  const isMarkedUnread = useIsForcedUnreadWithoutUnreadMsg(conversationId);
  const isSelected = useAppSelector(
    state => state.conversations.selectedConversation === conversationId,
  );
  const open = () =>
    void openConversationWithMessages({ conversationKey: conversationId, messageId: null });
  return (
    <button
      type="button"
      className={styles.row}
      style={{ top, height: CHAT_ROW_HEIGHT }}
      aria-label={unreadCount > 0 ? `${title}, ${unreadCount} unread` : title}
      aria-current={isSelected}
      onMouseDown={event => event.button === 0 && open()}
      // the mouse has opened it with its press already
      onClick={event => event.detail === 0 && open()}
      onContextMenu={event => onContextMenu(event, conversationId)}
    >
      <span className={styles.title}>{title}</span>
      <span className={styles.preview}>{preview}</span>
      {(unreadCount > 0 || isMarkedUnread) && (
        <span className={styles.unread}>
          {unreadCount > MOST_UNREAD ? `${MOST_UNREAD}+` : unreadCount || ''}
        </span>
      )}
    </button>
  );
});
