import type { MouseEvent } from 'react';
import { MESSAGE_CLASS, messagesArea } from './message_elements';

const TEXT = '.module-message__text';
const RIGHT_BUTTON = 2;

/**
 * Deselects the selected text when the user presses a mouse button beside texts. The browser doesn't do that
 * here, because only texts can be selected. "Copy" would then copy the selected text of another message.
 */
export function deselectText({ currentTarget: list, target, button }: MouseEvent): void {
  const pressed = target as Element;
  const selection = getSelection();
  const selected = selection?.anchorNode ?? null;
  const isScrollBar = pressed === list;
  if (isScrollBar || !list.contains(selected) || pressed.closest(TEXT)) return;
  // Keep the text selected if the user opens the menu of the same message, to copy the text from there.
  const opensMenu = button === RIGHT_BUTTON || pressed.closest('.zl-chevron');
  if (opensMenu && pressed.closest(`.${MESSAGE_CLASS}`)?.contains(selected)) return;
  selection?.removeAllRanges();
}

/** Deselects text of other messages when the menu of `message` opens, because "Copy" would copy that text. */
export function deselectOthers(message: Element): void {
  const selection = getSelection();
  if (!selection || !messagesArea()?.contains(selection.anchorNode)) return;
  if (!selection.containsNode(message, true)) selection.removeAllRanges();
}
