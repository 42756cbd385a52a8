import { useVirtualizer } from '@tanstack/react-virtual';
import { type ReactNode, useRef } from 'react';
import { useConversationMenu } from '../actions/conversation_menu/use_conversation_menu';
import styles from './chats.module.css';
import { CHAT_ROW_HEIGHT, ZeltoChatRow } from './ZeltoChatRow';

interface ChatListProps {
  ids: string[];
  /** below the last of them */
  foot?: ReactNode;
}

/** However many chats there are, only those in view are drawn. */
export function ChatList({ ids, foot }: ChatListProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const { openMenu, menu } = useConversationMenu('chat-list-ctxmenu');
  const rows = useVirtualizer({
    count: ids.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => CHAT_ROW_HEIGHT,
    getItemKey: index => ids[index],
    overscan: 5,
  });
  return (
    <div ref={scroller} className={styles.list} data-testid="chat-list">
      <div style={{ position: 'relative', height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(({ key, index, start }) => (
          <ZeltoChatRow
            key={key}
            conversationId={ids[index]}
            style={{ top: start }}
            onContextMenu={openMenu}
          />
        ))}
      </div>
      {foot}
      {menu}
    </div>
  );
}
