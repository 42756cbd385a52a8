/** Opens and closes context menus. While one is open, the keys are its own. */
import type { KeyboardEvent as ReactKeyboardEvent, MouseEvent as ReactMouseEvent } from 'react';
import { contextMenu } from 'react-contexify';

interface ShowContextMenuParams {
  id: string;
  event: MouseEvent | KeyboardEvent | ReactMouseEvent | ReactKeyboardEvent;
  /** Handed to the entries' click handlers. */
  props?: unknown;
  /** In window coordinates; the pointer's by default. */
  position?: { x: number; y: number };
}

let giveKeysBack = () => {};

export function showContextMenu({ position, ...params }: ShowContextMenuParams): void {
  contextMenu.show({ ...params, position: position ?? findPlaceForKeyboard(params.event) });
}

export function closeContextMenus(): void {
  // a list that scrolls asks for it with every frame, and each menu would be drawn anew
  if (!document.querySelector('.contexify')) return;
  contextMenu.hideAll();
  giveKeysBack();
}

/** A key has no position, and neither has the click that the browser makes of it. */
function findPlaceForKeyboard(event: ShowContextMenuParams['event']) {
  if ('clientX' in event && (event.clientX !== 0 || event.clientY !== 0)) return undefined;
  const { left, bottom } = (event.target as Element).getBoundingClientRect();
  return { x: left, y: bottom };
}

/** For the menu that has just opened. Gives the function for its end, which may come earlier by itself. */
export function takeKeys(menu: HTMLElement): () => void {
  giveKeysBack();
  const previous = document.activeElement;
  menu.focus({ preventScroll: true });
  // before dialogs, traps and shortcuts hear of them
  window.addEventListener('keydown', handleKey, { capture: true });
  const end = () => {
    if (giveKeysBack !== end) return;
    giveKeysBack = () => {};
    window.removeEventListener('keydown', handleKey, { capture: true });
    const current = document.activeElement;
    const isUnused = current === document.body || menu.contains(current);
    if (isUnused && previous instanceof HTMLElement) previous.focus({ preventScroll: true });
  };
  giveKeysBack = end;
  return end;
}

function handleKey(event: KeyboardEvent) {
  if (event.key !== 'Escape' && event.key !== 'Tab') return;
  event.preventDefault();
  event.stopPropagation();
  if (event.key === 'Escape') return closeContextMenus();
  // Tab goes through the entries as the arrows do
  const key = event.shiftKey ? 'ArrowUp' : 'ArrowDown';
  window.dispatchEvent(new KeyboardEvent('keydown', { key }));
}
