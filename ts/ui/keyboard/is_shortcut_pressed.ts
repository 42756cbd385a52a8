import { ctrlKey, type Shortcut } from './shortcuts';

type PressedKey = Pick<
  KeyboardEvent,
  'altKey' | 'ctrlKey' | 'key' | 'keyCode' | 'metaKey' | 'shiftKey'
>;

/** The punctuation marks of our shortcuts, by key code. Key codes are the same on every keyboard layout. */
const SIGNS: Readonly<Record<number, string>> = {
  187: '+',
  188: ',',
  189: '-',
  190: '.',
  191: '/',
};

export function isShortcutPressed(event: PressedKey, shortcut: Shortcut): boolean {
  const wanted = shortcut.keys[0].toLowerCase();
  if (nameKey(event) !== wanted) return false;
  if (event.altKey !== Boolean(shortcut.withAlt)) return false;
  if (event[ctrlKey] !== Boolean(shortcut.withCtrl)) return false;
  // For digits and punctuation, ignore whether Shift is pressed, because some layouts need it to type them.
  const isTypedByShift = event.key === wanted && !/[a-z]/.test(wanted);
  return isTypedByShift || event.shiftKey === Boolean(shortcut.withShift);
}

/**
 * Returns the name that our shortcuts use for the pressed key, on any keyboard. For example, Arabic layouts
 * have no Latin letters, and French ones need Shift for digits.
 */
export function nameKey({
  key,
  keyCode,
  shiftKey,
}: Pick<KeyboardEvent, 'key' | 'keyCode' | 'shiftKey'>): string {
  const isDigit = keyCode >= 48 && keyCode <= 57;
  if (isDigit && !shiftKey) return String.fromCharCode(keyCode);
  if (key.length > 1 || /[a-z\d+,\-./]/i.test(key)) return key.toLowerCase();
  const isLetter = keyCode >= 65 && keyCode <= 90;
  return isLetter ? String.fromCharCode(keyCode).toLowerCase() : (SIGNS[keyCode] ?? key);
}
