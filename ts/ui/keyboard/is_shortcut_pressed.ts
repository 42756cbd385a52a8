import { ctrlKey, type Shortcut } from './shortcuts';

type PressedKey = Pick<
  KeyboardEvent,
  'altKey' | 'ctrlKey' | 'key' | 'keyCode' | 'metaKey' | 'shiftKey'
>;

/** The signs of our shortcuts by the code of their key, which every keyboard layout keeps. */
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
  // some layouts have digits and signs only with Shift
  const isTypedByShift = event.key === wanted && !/[a-z]/.test(wanted);
  return isTypedByShift || event.shiftKey === Boolean(shortcut.withShift);
}

/**
 * What the key is called in our shortcuts, on any keyboard: an Arabic one writes no Latin letters, a
 * French one has its digits behind Shift.
 */
function nameKey({ key, keyCode, shiftKey }: PressedKey): string {
  const isDigit = keyCode >= 48 && keyCode <= 57;
  if (isDigit && !shiftKey) return String.fromCharCode(keyCode);
  if (key.length > 1 || /[a-z\d+,\-./]/i.test(key)) return key.toLowerCase();
  const isLetter = keyCode >= 65 && keyCode <= 90;
  return isLetter ? String.fromCharCode(keyCode).toLowerCase() : (SIGNS[keyCode] ?? key);
}
