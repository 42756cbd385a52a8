/**
 * Mouse and key events of messages. The list handles them for all its messages, since thousands are added and
 * removed while the user scrolls.
 */
import type { DragEvent, KeyboardEvent, MouseEvent, SyntheticEvent } from 'react';
import {
  getSelectedCanWrite,
  getSelectedConversation,
} from '../../../../store/conversations/selected';
import {
  setFocusedMessageId,
  setInteractableMessageId,
  toggleSelectedMessageId,
} from '../../../../store/conversations/slice';
import { getMessagePropsByMessageId } from '../../../../store/messages/props';
import type { InboxStore } from '../../../../store/store';
import { isButtonClickKey } from '../../../../ui/keyboard/key_predicates';
import { getMessageReply } from '../../../actions/messages';
import { copySelectedText, dragSelectedText } from '../../../common/message_text/selected_text';
import { deselectOthers } from '../deselect_text';
import { type MenuOpening, showMessageContextMenu } from '../menu/show_message_context_menu';
import { getMessageId, MESSAGE_CLASS } from '../message_elements';

export function buildItemEvents({ dispatch, getState }: InboxStore) {
  const isSelecting = () => getState().conversations.selectedMessageIds.length > 0;

  /**
   * Opens the menu of a message. Does nothing in blocked chats, in groups that have removed us, and while
   * messages are being selected.
   */
  const openMenu = (opening: MenuOpening) => {
    const { event } = opening;
    const item = findItem(event);
    if (!item) return;
    event.preventDefault();
    const { isBlocked, isKickedFromGroup } = getSelectedConversation(getState()) ?? {};
    if (isBlocked || isKickedFromGroup || isSelecting()) return;
    deselectOthers(item);
    dispatch(setFocusedMessageId(getMessageId(item)));
    dispatch(setInteractableMessageId(getMessageId(item)));
    showMessageContextMenu(opening);
  };

  return {
    openMenuAtChevron(event: MouseEvent) {
      const { left, bottom } = event.currentTarget.getBoundingClientRect();
      openMenu({ event, triggerPosition: { x: left, y: bottom } });
    },
    /** `focused` is the focused element in the list, or null. */
    changeFocus(focused: Element | null) {
      const item = focused?.closest(`.${MESSAGE_CLASS}`);
      // While the reaction bar is open, its message still counts as focused.
      const isReacting = getState().conversations.reactionBarTriggerPosition !== null;
      if (item) dispatch(setFocusedMessageId(getMessageId(item)));
      else if (!isReacting) dispatch(setFocusedMessageId(null));
    },
    list: {
      onCopy: copySelectedText,
      onDragStart: (event: DragEvent) => dragSelectedText(event.nativeEvent),
      onContextMenu(event: MouseEvent) {
        // For the menu key, the event's position is the middle of the row, which may be far from the bubble.
        // Use the bubble's corner instead.
        const isOnItem = event.button === -1 && event.target === findItem(event);
        openMenu({ event, triggerPosition: isOnItem ? findBubbleCorner(event) : undefined });
      },
      /** While messages are being selected, a click on a link or a picture only selects the message. */
      onClickCapture(event: MouseEvent) {
        const item = findItem(event);
        if (!item || !isSelecting()) return;
        event.preventDefault();
        event.stopPropagation();
        dispatch(toggleSelectedMessageId(getMessageId(item)));
      },
      /** Replies to the message, unless the double click has selected a word. */
      onDoubleClick(event: MouseEvent) {
        const item = findItem(event);
        if (!item || isSelecting() || window.getSelection()?.toString().trim()) return;
        const message = getMessagePropsByMessageId(getState(), getMessageId(item));
        const reply = getMessageReply(message, getSelectedCanWrite(getState()));
        if (!reply) return;
        event.preventDefault();
        reply();
      },
      onKeyDown(event: KeyboardEvent) {
        const item = findItem(event);
        if (!item || event.target !== item || !isButtonClickKey(event)) return;
        if (isSelecting()) {
          event.preventDefault();
          dispatch(toggleSelectedMessageId(getMessageId(item)));
          return;
        }
        openMenu({ event, triggerPosition: findBubbleCorner(event) });
      },
    },
  };
}

/** Returns the lower left corner of the focused message's bubble. */
function findBubbleCorner({ target }: SyntheticEvent) {
  const item = target as Element;
  const { left, bottom } = (item.querySelector('.zl-bubble') ?? item).getBoundingClientRect();
  return { x: left, y: bottom };
}

function findItem(event: SyntheticEvent): Element | null {
  return (event.target as Element).closest(`.${MESSAGE_CLASS}`);
}
