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
    if (!isButtonClickKey(event) || isOnInnerButton(event)) return;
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

/** Whether Enter and Space already do something where they are pressed. */
export function isPressable(target: EventTarget | null | undefined): boolean {
  if (!(target instanceof HTMLElement)) return false;
  const isRow = target.tabIndex >= 0 && target.role !== null;
  return isRow || target.matches('button, a[href], summary, audio, video, article');
}

/** A button inside the element handles its own keys. */
function isOnInnerButton({ target, currentTarget }: ReactKeyboardEvent): boolean {
  const button = (target as Element).closest('button, a, [role="button"]');
  return button !== null && button !== currentTarget && currentTarget.contains(button);
}
