/** Focus events for the database, which does maintenance while no window has the focus. */
import type { WindowFocus } from '../database/db_vacuum_manager';
import { type AppWindow, getRuntime } from '../runtime';

type FocusListener = () => void;

/**
 * Shared by all windows given to watchFocus. The sets are read when an event arrives, so a
 * listener added later still hears windows that are already watched.
 */
const listeners: Record<'focus' | 'blur', Set<FocusListener>> = {
  focus: new Set(),
  blur: new Set(),
};

export const windowFocus: WindowFocus = {
  onFocus: listener => add('focus', listener),
  onBlur: listener => add('blur', listener),
  hasFocusedWindow: () => [...getRuntime().windows].some(({ isFocused }) => isFocused),
};

export function watchFocus(window: AppWindow): void {
  for (const event of ['focus', 'blur'] as const) {
    window.on(event, () => {
      for (const listener of listeners[event]) listener();
    });
  }
}

/**
 * Returns the function that removes the listener. A set holds a function once, so adding it twice
 * still means one call per event.
 */
function add(event: 'focus' | 'blur', listener: FocusListener): () => void {
  listeners[event].add(listener);
  return () => void listeners[event].delete(listener);
}
