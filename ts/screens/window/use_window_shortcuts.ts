import { Storage } from '../../data/storage';
import { useKeyboardShortcutsModal } from '../../store/dialogs/hooks';
import { updateKeyboardShortcutsMenuModal } from '../../store/dialogs/slice';
import { useAppDispatch } from '../../store/hooks';
import { KbdShortcut } from '../../ui/keyboard/shortcuts';
import { ZOOM_FACTOR } from '../../util/constants';
import { runAction } from '../actions/run_action';
import { useNewConversationCallback, useOverlayChooseAction } from '../actions/start_conversation';
import { useKeyboardShortcut } from '../common/keyboard/use_keyboard_shortcut';
import { useWindowKeyDown } from '../common/keyboard/use_window_key_down';
import { useDebugKeys } from './use_debug_keys';

const { DEFAULT, MAX, MIN, SETTING, STEP } = ZOOM_FACTOR;
/**
 * How much each key changes the zoom. On many keyboards "+" and "=" are the same key, with and without Shift,
 * and so are "-" and "_".
 */
const CHANGES: Record<string, number> = { '+': STEP, '=': STEP, '-': -STEP, _: -STEP };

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

/** Zooms with Ctrl or Cmd and a key. Handles the key before the menu bar, which has the same shortcuts. */
function useZoomShortcuts(): void {
  useWindowKeyDown(
    event => {
      const change = CHANGES[event.key];
      if (change === undefined || event.altKey || !(event.ctrlKey || event.metaKey)) return;
      event.preventDefault();
      void runAction(() => changeZoom(change));
    },
    { isOnTop: true },
  );
}

async function changeZoom(change: number): Promise<void> {
  const percentage = Number(Storage.get(SETTING)) || DEFAULT;
  await Storage.put(SETTING, Math.min(Math.max(percentage + change, MIN), MAX));
  window.updateZoomFactor();
}
