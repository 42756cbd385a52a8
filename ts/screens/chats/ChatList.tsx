import type { ReactNode } from 'react';
import { VirtualRows } from '../../ui/layout/VirtualRows';
import { useConversationMenu } from '../actions/conversation_menu/use_conversation_menu';
import styles from './chats.module.css';
import { CHAT_ROW_HEIGHT, ZeltoChatRow } from './ZeltoChatRow';

interface ChatListProps {
  ids: string[];
  /** below the last of them */
  foot?: ReactNode;
}

export function ChatList({ ids, foot }: ChatListProps) {
  const { openMenu, menu } = useConversationMenu('chat-list-ctxmenu');
  return (
    <>
      <VirtualRows
        className={styles.list}
        data-testid="chat-list"
        keys={ids}
        rowHeight={CHAT_ROW_HEIGHT}
        foot={foot}
      >
        {(index, place) => (
          <ZeltoChatRow conversationId={ids[index]} style={place} onContextMenu={openMenu} />
        )}
      </VirtualRows>
      {menu}
    </>
  );
}
