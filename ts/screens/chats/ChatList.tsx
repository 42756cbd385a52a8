import { useVirtualizer } from '@tanstack/react-virtual';
import { type MouseEvent, type ReactNode, useCallback, useRef, useState } from 'react';
import { showContextMenu } from '../../ui/menus/context_menus';
import { MemoConversationListItemContextMenu } from '../actions/conversation_menu/MemoConversationListItemContextMenu';
import { ContextConversationProvider } from '../common/contexts';
import styles from './chats.module.css';
import { CHAT_ROW_HEIGHT, ZeltoChatRow } from './ZeltoChatRow';

const MENU_ID = 'chat-list-ctxmenu';

interface ChatListProps {
  ids: string[];
  /** below the last of them */
  foot?: ReactNode;
}

/** However many chats there are, only those in view are drawn, and one menu serves them all. */
export function ChatList({ ids, foot }: ChatListProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const [menuConversationId, setMenuConversationId] = useState('');
  const openMenu = useCallback((event: MouseEvent, conversationId: string) => {
    event.preventDefault();
    setMenuConversationId(conversationId);
    showContextMenu({ id: MENU_ID, event });
  }, []);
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
      <ContextConversationProvider value={menuConversationId}>
        <MemoConversationListItemContextMenu triggerId={MENU_ID} />
      </ContextConversationProvider>
    </div>
  );
}
