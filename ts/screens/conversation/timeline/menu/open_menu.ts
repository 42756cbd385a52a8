import type { KeyboardEvent, MouseEvent } from 'react';
import { getSelectedConversation } from '../../../../store/conversations/selected';
import {
  setFocusedMessageId,
  setInteractableMessageId,
} from '../../../../store/conversations/slice';
import type { InboxStore } from '../../../../store/store';
import { showContextMenu } from '../../../../ui/menus/context_menus';

/** One menu serves all messages. */
export const messageContextMenuID = 'message-context-menu';

interface MessageMenu {
  store: InboxStore;
  messageId: string;
  event: MouseEvent | KeyboardEvent;
  /** Where it opens, at one edge; by default at the pointer. */
  place?: Element;
  edge?: 'top' | 'bottom';
}

/** Not where nothing can be done, nor while several messages are chosen. */
export function openMessageMenu({ store, messageId, event, place, edge = 'top' }: MessageMenu) {
  event.preventDefault();
  const state = store.getState();
  const { isBlocked, isKickedFromGroup } = getSelectedConversation(state) ?? {};
  if (isBlocked || isKickedFromGroup || state.conversations.selectedMessageIds.length > 0) return;
  store.dispatch(setFocusedMessageId(messageId));
  store.dispatch(setInteractableMessageId(messageId));
  const box = place?.getBoundingClientRect();
  showContextMenu({
    id: messageContextMenuID,
    event,
    position: box && { x: box.left, y: box[edge] },
  });
}
