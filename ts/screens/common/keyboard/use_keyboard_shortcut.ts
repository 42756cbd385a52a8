import { isShortcutPressed } from '../../../ui/keyboard/is_shortcut_pressed';
import type { Shortcut } from '../../../ui/keyboard/shortcuts';
import { useIsInScope } from './focus_scope';
import { useWindowKeyDown } from './use_window_key_down';

interface KeyboardShortcut {
  shortcut: Shortcut;
  /** Called when the user presses the shortcut. If it is missing, the shortcut has no effect. */
  handler: ((event: KeyboardEvent) => void) | null | undefined;
  disabled?: boolean | (() => boolean);
  /**
   * Only for shortcuts of messages: the id of the message that must have the focus, or "all" for any message.
   */
  scopeId?: string;
}

/** Handles a keyboard shortcut while the component is mounted. */
export function useKeyboardShortcut({
  shortcut,
  handler,
  disabled = false,
  scopeId,
}: KeyboardShortcut): void {
  const isLive = useIsInScope({ scope: shortcut.scope, scopeId });
  useWindowKeyDown(event => {
    if (!isLive || !handler || !isShortcutPressed(event, shortcut)) return;
    if (typeof disabled === 'function' ? disabled() : disabled) return;
    event.preventDefault();
    event.stopPropagation();
    handler(event);
  });
}
