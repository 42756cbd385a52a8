/** How widgets answer keys, and whether somebody is typing. */
import type { KeyboardEvent as ReactKeyboardEvent } from 'react';
import { getFeatureFlag } from '../../util/feature_flags';
import { log } from '../../util/logger';
import { isButtonClickKey } from './key_predicates';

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
