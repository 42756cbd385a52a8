/*
 * Shows chats as rows of one height, with one context menu for the whole list. The order of ids is
 * the order of the rows, and the ids also serve as their keys. useRowFocus gets the same ids, and
 * its props come first on VirtualRows, so a prop set after them wins. Each row gets openMenu and
 * reports its own chat.
 */
import type { ComponentType, CSSProperties, ReactNode } from 'react';
import { VirtualRows } from '../../ui/layout/VirtualRows';
import {
  type OpenConversationMenu,
  useConversationMenu,
} from '../actions/conversation_menu/use_conversation_menu';
import styles from './chats.module.css';
import { useRowFocus } from './use_row_focus';

interface RowProps {
  conversationId: string;
  style: CSSProperties;
  onContextMenu: OpenConversationMenu;
}

interface ChatListProps {
  ids: string[];
  Row: ComponentType<RowProps>;
  rowHeight: number;
  /** Shown below the last row. */
  foot?: ReactNode;
}

export function ChatList({ ids, Row, rowHeight, foot }: ChatListProps) {
  const { openMenu, menu } = useConversationMenu('chat-list-ctxmenu');
  const rowFocus = useRowFocus(ids);
  return (
    <>
      <VirtualRows
        {...rowFocus}
        className={styles.list}
        data-testid="chat-list"
        keys={ids}
        rowHeight={rowHeight}
        foot={foot}
      >
        {(index, place) => (
          <Row conversationId={ids[index]} style={place} onContextMenu={openMenu} />
        )}
      </VirtualRows>
      {menu}
    </>
  );
}
