/** Helpers for the key events of widgets. */
import type { KeyboardEvent as ReactKeyboardEvent } from 'react';
import { getFeatureFlag } from '../../util/feature_flags';
import { log } from '../../util/logger';
import { isButtonClickKey } from './key_predicates';

/** Handles Enter and Space on an element that acts as a button. */
export function createButtonOnKeyDownForClickEventHandler(
  callback: (event: ReactKeyboardEvent) => void,
  allowPropagation = false,
) {
  return (event: ReactKeyboardEvent) => {
    debugKeyboardShortcutsLog(`button heard ${event.key}`);
    if (!isButtonClickKey(event) || isOnInnerButton(event)) return;
    if (!allowPropagation) {
      event.preventDefault();
      event.stopPropagation();
    }
    callback(event);
  };
}

function debugKeyboardShortcutsLog(...values: unknown[]) {
  if (getFeatureFlag('debugKeyboardShortcuts')) log.debug('[debugKeyboardShortcuts]', ...values);
}

/** Returns true if a key or a screen reader has clicked the button, not the mouse. */
export const isKeyClick = ({ detail }: { detail: number }) => detail === 0;

const EDITABLE =
  'input, textarea, select, [contenteditable="true"], [contenteditable="plaintext-only"]';

export function isEditableTarget(target: EventTarget | null | undefined): boolean {
  return target instanceof Element && target.closest(EDITABLE) !== null;
}

/** Returns true if the element itself handles Enter and Space. */
export function isPressable(target: EventTarget | null | undefined): boolean {
  if (!(target instanceof HTMLElement)) return false;
  const isRow = target.tabIndex >= 0 && target.role !== null;
  return isRow || target.matches('button, a[href], summary, audio, video, article');
}

/** Returns true if the event comes from a button inside the element, which handles its own keys. */
function isOnInnerButton({ target, currentTarget }: ReactKeyboardEvent): boolean {
  const button = (target as Element).closest('button, a, [role="button"]');
  return button !== null && button !== currentTarget && currentTarget.contains(button);
}
