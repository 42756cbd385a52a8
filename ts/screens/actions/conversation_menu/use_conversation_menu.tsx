import { type MouseEvent, useCallback, useState } from 'react';
import { showContextMenu } from '../../../ui/menus/context_menus';
import { ContextConversationProvider } from '../../common/contexts';
import { MemoConversationListItemContextMenu } from './MemoConversationListItemContextMenu';

export type OpenConversationMenu = (event: MouseEvent, conversationId: string) => void;

/**
 * Returns `menu`, the context menu that all rows of a list share, and a function that opens it. The list has
 * to draw `menu`. The menu of search results has fewer entries.
 */
export function useConversationMenu(triggerId: string, { isForSearch = false } = {}) {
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
      <MemoConversationListItemContextMenu triggerId={triggerId} isForSearch={isForSearch} />
    </ContextConversationProvider>
  );
  return { openMenu, menu };
}
