/*
 * Binds one shortcut to whichever message has the focus. All the state is in the store: the
 * focused message, the message the bar belongs to and the place of its trigger. The handler
 * measures the message's element in the page and stores the result, or clears the stored position
 * if the bar is already open for this message.
 */
import { useSelectedHasReactions } from '../../../../store/conversations/selected';
import {
  setInteractableMessageId,
  setReactionBarTriggerPosition,
} from '../../../../store/conversations/slice';
import { useAppDispatch, useAppSelector } from '../../../../store/hooks';
import { useMessageDirectionIncoming } from '../../../../store/messages/hooks';
import { KbdShortcut } from '../../../../ui/keyboard/shortcuts';
import { closeContextMenus } from '../../../../ui/menus/context_menus';
import { useMessageReact } from '../../../actions/messages';
import { useKeyboardShortcut } from '../../../common/keyboard/use_keyboard_shortcut';
import { findMessageElement } from '../message_elements';

/** The shortcut that opens and closes the reaction bar of the focused message, without its menu. */
export function useReactionBarShortcut(): void {
  const dispatch = useAppDispatch();
  const messageId = useAppSelector(state => state.conversations.focusedMessageId);
  const isIncoming = useMessageDirectionIncoming(messageId ?? undefined);
  const hasReactions = useSelectedHasReactions();
  const canReact = Boolean(useMessageReact(messageId ?? undefined)) && hasReactions;
  const isOpen = useAppSelector(
    ({ conversations }) =>
      conversations.reactionBarTriggerPosition !== null &&
      conversations.interactableMessageId === messageId,
  );
  const toggle = () => {
    const item = messageId && findMessageElement(messageId);
    // A focused message whose element isn't in the page takes the closing path too, because there
    // is nothing to measure.
    if (isOpen || !item) {
      closeContextMenus();
      dispatch(setReactionBarTriggerPosition(null));
      return;
    }
    const { left: x, top: y, width, height } = item.getBoundingClientRect();
    // The offset is half the width, to the left for incoming messages and to the right otherwise.
    // A width of 600 gives -300 or 300.
    const offsetX = isIncoming ? -width / 2 : width / 2;
    dispatch(setInteractableMessageId(messageId));
    dispatch(setReactionBarTriggerPosition({ x, y, width, height, offsetX }));
  };
  useKeyboardShortcut({
    shortcut: KbdShortcut.messageToggleReactionBar,
    handler: canReact ? toggle : null,
    scopeId: 'all',
  });
}
