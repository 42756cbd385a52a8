import { useKeyboardShortcutsModal } from '../../store/dialogs/hooks';
import { updateKeyboardShortcutsMenuModal } from '../../store/dialogs/slice';
import { getAppDispatch } from '../../store/hooks';
import { KbdShortcut } from '../../ui/keyboard/shortcuts';
import { useKeyboardShortcut } from '../common/keyboard/use_keyboard_shortcut';

/** Those that belong to no section. */
export function useWindowShortcuts(): void {
  const dispatch = getAppDispatch();
  const isListOpen = Boolean(useKeyboardShortcutsModal());
  useKeyboardShortcut({
    shortcut: KbdShortcut.keyboardShortcutModal,
    handler: () => dispatch(updateKeyboardShortcutsMenuModal(isListOpen ? null : {})),
  });
}
