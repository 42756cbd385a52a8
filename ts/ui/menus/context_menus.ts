/** Opens and closes context menus. While one is open, the keys are its own. */
import type { KeyboardEvent as ReactKeyboardEvent, MouseEvent as ReactMouseEvent } from 'react';
import { contextMenu } from 'react-contexify';
import { isRtlBody } from '../../localization/rtl_support';

interface ShowContextMenuParams {
  id: string;
  event: MouseEvent | KeyboardEvent | ReactMouseEvent | ReactKeyboardEvent;
  /** Handed to the entries' click handlers. */
  props?: unknown;
  /** In window coordinates; the pointer's by default. */
  position?: { x: number; y: number };
}

export interface MenuRectangle {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Between a menu and the edges of the window. */
const VIEWPORT_MARGIN = 12;

let giveKeysBack = () => {};

/** Gives the place that the menu has got, or nothing when there is no such menu. */
export function showContextMenu({
  position,
  ...params
}: ShowContextMenuParams): MenuRectangle | undefined {
  contextMenu.show({ ...params, position: position ?? findPlaceForKeyboard(params.event) });
  // it is drawn by now, so that its size is known
  const menu = document.querySelector<HTMLElement>(`[data-menu-id="${params.id}"]`);
  if (!menu) return undefined;
  const { offsetLeft, offsetTop, offsetWidth: width, offsetHeight: height } = menu;
  const x = keepInside(offsetLeft, width, window.innerWidth);
  const y = keepInside(offsetTop, height, window.innerHeight);
  if (x !== offsetLeft || y !== offsetTop) contextMenu.show({ ...params, position: { x, y } });
  return { x, y, width, height };
}

function keepInside(start: number, length: number, space: number): number {
  return Math.max(VIEWPORT_MARGIN, Math.min(start, space - length - VIEWPORT_MARGIN));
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

/**
 * For the menu that has just opened. Returns the function that ends it, unless it has ended before.
 * `onEnd` is called at once, so that nothing beside the menu takes the next key.
 */
export function takeKeys(menu: HTMLElement, onEnd: () => void): () => void {
  giveKeysBack();
  const previous = document.activeElement;
  menu.focus({ preventScroll: true });
  // before dialogs, traps and shortcuts hear of them
  window.addEventListener('keydown', handleKey, { capture: true });
  const end = () => {
    if (giveKeysBack !== end) return;
    giveKeysBack = () => {};
    window.removeEventListener('keydown', handleKey, { capture: true });
    onEnd();
    const current = document.activeElement;
    const isUnused = current === document.body || menu.contains(current);
    if (isUnused && previous instanceof HTMLElement) previous.focus({ preventScroll: true });
  };
  giveKeysBack = end;
  return end;
}

/** Right to left, what a menu holds opens on its left. */
const MIRRORED: Readonly<Record<string, string>> = {
  ArrowLeft: 'ArrowRight',
  ArrowRight: 'ArrowLeft',
};

function handleKey(event: KeyboardEvent) {
  if (isForPage(event)) {
    closeContextMenus();
    return;
  }
  const mirrored = event.isTrusted && isRtlBody() && MIRRORED[event.key];
  if (mirrored) {
    event.stopPropagation();
    window.dispatchEvent(new KeyboardEvent('keydown', { key: mirrored }));
    return;
  }
  // what lies beneath would move
  if (/^(Page(Up|Down)|Home|End)$/.test(event.key)) event.preventDefault();
  const takesTab = !document.querySelector('.contexify[data-leaves-tab]');
  const longMenu = document.querySelector('.contexify[data-scrolls]');
  const isArrow = event.key === 'ArrowUp' || event.key === 'ArrowDown';
  const isStep = (event.key === 'Tab' && takesTab) || (isArrow && longMenu !== null);
  if (event.key !== 'Escape' && !isStep) return;
  event.preventDefault();
  event.stopPropagation();
  if (event.key === 'Escape') return closeContextMenus();
  if (longMenu) return moveFocus(longMenu, event.key === 'ArrowUp' || event.shiftKey ? -1 : 1);
  // Tab goes through the entries as the arrows do
  const key = event.shiftKey ? 'ArrowUp' : 'ArrowDown';
  window.dispatchEvent(new KeyboardEvent('keydown', { key }));
}

/** Letters and shortcuts. Space chooses an entry, as Enter does. */
function isForPage(event: KeyboardEvent): boolean {
  return (
    event.isTrusted && [...event.key].length === 1 && (event.key !== ' ' || hasModifier(event))
  );
}

const hasModifier = ({ ctrlKey, metaKey, altKey }: KeyboardEvent) => ctrlKey || metaKey || altKey;

/** From the entry that has the focus, also when that was not reached by keys. */
function moveFocus(menu: Element, step: 1 | -1): void {
  const entries = [
    ...menu.querySelectorAll<HTMLElement>('[role="menuitem"]:not([aria-disabled="true"])'),
  ];
  const current = entries.indexOf(document.activeElement as HTMLElement);
  const next = current < 0 && step < 0 ? -1 : current + step;
  entries.at(next % entries.length)?.focus();
}
