/** Disables the browser's own keyboard shortcuts, and runs those of the application. */
import { preventUnseen } from './prevent';

const EDITING_KEYS = new Set([
  ...['a', 'b', 'c', 'i', 'v', 'x', 'y', 'z', 'Shift+v', 'Shift+z'],
  ...['ArrowLeft', 'ArrowRight', 'ArrowUp', 'ArrowDown', 'Home', 'End', 'Enter', 'Insert'],
  ...['Shift+ArrowLeft', 'Shift+ArrowRight', 'Shift+ArrowUp', 'Shift+ArrowDown'],
  ...['Shift+Home', 'Shift+End', 'Backspace', 'Delete', 'Control', 'Shift+Control'],
]);

const accelerators = new Map<string, () => void>();

window.addEventListener('keydown', keepBrowserAway, { capture: true });
window.addEventListener('keydown', hearStoppedKey, { capture: true });
window.addEventListener('keydown', runAccelerator);

/**
 * Runs `action` on a key combination such as "Ctrl+Shift+k", "Alt+F1" or "Ctrl+Plus", unless the page has
 * handled the key press. The order of modifiers is Ctrl, Alt, Shift. Returns a function that removes the
 * combination.
 */
export function addAccelerator(combination: string, action: () => void): () => void {
  accelerators.set(combination, action);
  return () => {
    if (accelerators.get(combination) === action) accelerators.delete(combination);
  };
}

/**
 * Runs the application's accelerators even if a text field calls `stopPropagation`. Text fields do that so
 * that typing triggers nothing in the elements around them, not to disable accelerators.
 */
function hearStoppedKey(event: KeyboardEvent): void {
  const stopPropagation = event.stopPropagation.bind(event);
  event.stopPropagation = () => {
    stopPropagation();
    queueMicrotask(() => runAccelerator(event));
  };
}

function runAccelerator(event: KeyboardEvent): void {
  if (event.defaultPrevented || event.isComposing) return;
  const modifiers = [event.ctrlKey && 'Ctrl+', event.altKey && 'Alt+', event.shiftKey && 'Shift+'];
  const action = accelerators.get(modifiers.filter(Boolean).join('') + nameKey(event));
  if (!action) return;
  event.preventDefault();
  action();
}

function keepBrowserAway(event: KeyboardEvent): void {
  if (!isBrowserCommand(event)) return;
  preventUnseen(event);
}

function isBrowserCommand(event: KeyboardEvent): boolean {
  if (event.getModifierState('AltGraph')) return false;
  if (event.ctrlKey || event.metaKey) {
    return event.altKey || !EDITING_KEYS.has((event.shiftKey ? 'Shift+' : '') + nameKey(event));
  }
  // Leave Shift+F10 to the page: it opens the context menu on keyboards without a menu key.
  if (event.shiftKey && event.key === 'F10') return event.altKey;
  if (event.altKey || /^(F\d+|Browser.+)$/.test(event.key)) return true;
  return event.shiftKey && event.key === 'Escape';
}

/**
 * Returns the name of the pressed key, such as "Plus". For a Greek or Cyrillic letter, returns the Latin one
 * on the same key.
 */
function nameKey({ key, keyCode }: KeyboardEvent): string {
  if (key === '+') return 'Plus';
  if (key.length > 1 || key.charCodeAt(0) < 128) return key.length > 1 ? key : key.toLowerCase();
  const isLetterOrDigit = (keyCode >= 65 && keyCode <= 90) || (keyCode >= 48 && keyCode <= 57);
  return isLetterOrDigit ? String.fromCharCode(keyCode).toLowerCase() : key;
}
