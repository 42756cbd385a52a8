import type { MouseEvent } from 'react';
import { openConversationWithMessages } from '../../store/conversations/open_conversation';
import { useAppSelector } from '../../store/hooks';
import { createButtonOnKeyDownForClickEventHandler } from '../../ui/keyboard/keys';
import type { OpenConversationMenu } from '../actions/conversation_menu/use_conversation_menu';

/** Returns the properties of a chat's row. A click, Enter or Space on it opens the chat. */
export function useChatRow(
  conversationId: string,
  onContextMenu: OpenConversationMenu,
  label?: string,
) {
  const isSelected = useAppSelector(
    state => state.conversations.selectedConversation === conversationId,
  );
  const open = () => void openConversationWithMessages(conversationId);
  return {
    role: 'button',
    tabIndex: 0,
    'aria-current': isSelected,
    'aria-label': label,
    onMouseDown(event: MouseEvent) {
      if (event.button === 0) open();
    },
    onKeyDown: createButtonOnKeyDownForClickEventHandler(open),
    onContextMenu: (event: MouseEvent) => onContextMenu(event, conversationId),
  };
}
