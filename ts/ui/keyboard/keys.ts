/** The keys that widgets answer to, and whether somebody is typing. */
import type { KeyboardEvent as ReactKeyboardEvent } from 'react';
import { getFeatureFlag } from '../../util/feature_flags';
import { log } from '../../util/logger';

type KeyEvent = Pick<KeyboardEvent, 'key' | 'code'>;

export const isEnterKey = (event?: KeyEvent) => isKey(event, 'enter');
/** By the physical key, as `isDeleteKey`: true whatever the keyboard layout makes of it. */
export const isSpaceKey = (event?: KeyEvent) => event?.code === 'Space';
export const isButtonClickKey = (event?: KeyEvent) => isEnterKey(event) || isSpaceKey(event);
export const isEscapeKey = (event?: KeyEvent) => isKey(event, 'escape') || isKey(event, 'esc');
export const isBackspace = (event?: KeyEvent) => isKey(event, 'backspace');
export const isDeleteKey = (event?: KeyEvent) => event?.code?.toLowerCase() === 'delete';

function isKey(event: KeyEvent | undefined, key: string): boolean {
  return event?.key?.toLowerCase() === key;
}

/** Lets an element that is no button answer Enter and Space as one does. */
export function createButtonOnKeyDownForClickEventHandler(
  callback: (event: ReactKeyboardEvent) => void,
  allowPropagation = false,
) {
  return (event: ReactKeyboardEvent) => {
    debugKeyboardShortcutsLog(`button heard ${event.key}`);
    if (!isButtonClickKey(event)) return;
    if (!allowPropagation) {
      event.preventDefault();
      event.stopPropagation();
    }
    callback(event);
  };
}

export function debugKeyboardShortcutsLog(...values: unknown[]) {
  if (getFeatureFlag('debugKeyboardShortcuts')) log.debug('[debugKeyboardShortcuts]', ...values);
}

const EDITABLE =
  'input, textarea, select, [contenteditable="true"], [contenteditable="plaintext-only"]';

export function isEditableTarget(target: EventTarget | null | undefined): boolean {
  return target instanceof Element && target.closest(EDITABLE) !== null;
}
