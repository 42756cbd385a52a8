import { useKeyboardShortcutsModal } from '../../store/dialogs/hooks';
import { updateKeyboardShortcutsMenuModal } from '../../store/dialogs/slice';
import { useAppDispatch } from '../../store/hooks';
import { KbdShortcut } from '../../ui/keyboard/shortcuts';
import { useNewConversationCallback, useOverlayChooseAction } from '../actions/start_conversation';
import { useKeyboardShortcut } from '../common/keyboard/use_keyboard_shortcut';
import { useDebugKeys } from './use_debug_keys';
import { useZoomShortcuts } from './use_zoom_shortcuts';

/** Handles the keyboard shortcuts that work in every section. */
export function useWindowShortcuts(): void {
  const dispatch = useAppDispatch();
  const isListOpen = Boolean(useKeyboardShortcutsModal());
  const startConversation = useNewConversationCallback();
  const { openNewMessage, openCreateGroup, openJoinCommunity } = useOverlayChooseAction();
  useKeyboardShortcut({
    shortcut: KbdShortcut.keyboardShortcutModal,
    handler: () => dispatch(updateKeyboardShortcutsMenuModal(isListOpen ? null : {})),
  });
  useKeyboardShortcut({ shortcut: KbdShortcut.newConversation, handler: startConversation });
  useKeyboardShortcut({ shortcut: KbdShortcut.newMessage, handler: () => openNewMessage() });
  useKeyboardShortcut({ shortcut: KbdShortcut.createGroup, handler: () => openCreateGroup() });
  useKeyboardShortcut({ shortcut: KbdShortcut.joinCommunity, handler: () => openJoinCommunity() });
  useZoomShortcuts();
  useDebugKeys();
}
