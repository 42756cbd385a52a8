type Key = Pick<KeyboardEvent, 'key' | 'code'> | undefined;

export const isEnterKey = (event: Key) => event?.key.toLowerCase() === 'enter';
export const isSpaceKey = (event: Key) => event?.code === 'Space';
export const isButtonClickKey = (event: Key) => isEnterKey(event) || isSpaceKey(event);
export const isEscapeKey = (event: Key) => /^esc(ape)?$/i.test(event?.key ?? '');
export const isBackspace = (event: Key) => event?.key.toLowerCase() === 'backspace';
export const isDeleteKey = (event: Key) => event?.code.toLowerCase() === 'delete';
export const isCharacterKey = (event: Key) => [...(event?.key ?? '')].length === 1;

/** Returns true if the key types a character, and is no shortcut. */
export function isPrintableTypingEvent(event: KeyboardEvent): boolean {
  const { altKey, ctrlKey, metaKey, defaultPrevented } = event;
  return isCharacterKey(event) && !altKey && !ctrlKey && !metaKey && !defaultPrevented;
}
