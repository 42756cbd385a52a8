import { type MouseEvent, useCallback, useState } from 'react';
import { showContextMenu } from '../../../ui/menus/context_menus';
import { ContextConversationProvider } from '../../common/contexts';
import { MemoConversationListItemContextMenu } from './MemoConversationListItemContextMenu';

export type OpenConversationMenu = (event: MouseEvent, conversationId: string) => void;

/**
 * Returns one context menu for all rows of a list, which has to draw `menu`, and a function that opens it.
 */
export function useConversationMenu(triggerId: string) {
  const [conversationId, setConversationId] = useState('');
  const openMenu: OpenConversationMenu = useCallback(
    (event, id) => {
      event.preventDefault();
      setConversationId(id);
      showContextMenu({ id: triggerId, event });
    },
    [triggerId],
  );
  const menu = (
    <ContextConversationProvider value={conversationId}>
      <MemoConversationListItemContextMenu triggerId={triggerId} />
    </ContextConversationProvider>
  );
  return { openMenu, menu };
}
