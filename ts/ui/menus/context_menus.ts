/** Opens and closes context menus. An open menu handles all key presses. */
import type { KeyboardEvent as ReactKeyboardEvent, MouseEvent as ReactMouseEvent } from 'react';
import { contextMenu } from 'react-contexify';
import { isRtlBody } from '../../localization/rtl_support';
import { isCharacterKey } from '../keyboard/key_predicates';

interface ShowContextMenuParams {
  id: string;
  event: MouseEvent | KeyboardEvent | ReactMouseEvent | ReactKeyboardEvent;
  /** Passed to the click handlers of the entries. */
  props?: unknown;
  /** In window coordinates. By default, the position of the pointer. */
  position?: { x: number; y: number };
}

export interface MenuRectangle {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** The minimum distance between a menu and the edges of the window. */
const VIEWPORT_MARGIN = 12;

/** After a longer pause, a letter begins another name. */
const TYPING_PAUSE_MS = 1000;
/** Icons are characters of a special font. */
const ICONS = /[\ue000-\uf8ff]/g;

/** The beginning of a name that the user is typing. */
const typed = { text: '', at: -Infinity };

let giveKeysBack = () => {};

/** Shows a menu, and returns its position and size. Returns undefined if there is no menu with this id. */
export function showContextMenu({
  position,
  ...params
}: ShowContextMenuParams): MenuRectangle | undefined {
  contextMenu.show({ ...params, position: position ?? findPlaceForKeyboard(params.event) });
  // The menu is already rendered, so its size can be read.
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
  // Return early if no menu is open: scrolling lists call this on every frame, and `hideAll` renders all menus.
  if (!document.querySelector('.contexify')) return;
  contextMenu.hideAll();
  giveKeysBack();
}

/**
 * Returns a position below the element if the menu was opened by the keyboard, else undefined. The browser
 * reports some key presses as clicks at the position 0, 0.
 */
function findPlaceForKeyboard(event: ShowContextMenuParams['event']) {
  if ('clientX' in event && (event.clientX !== 0 || event.clientY !== 0)) return undefined;
  const { left, bottom } = (event.target as Element).getBoundingClientRect();
  return { x: left, y: bottom };
}

/**
 * Sends all key presses to the menu that has just opened. Returns a function that ends this, calls `onEnd`
 * and returns the focus to where it was before.
 */
export function takeKeys(menu: HTMLElement, onEnd: () => void): () => void {
  giveKeysBack();
  typed.text = '';
  const previous = document.activeElement;
  menu.focus({ preventScroll: true });
  // Capture the key presses before dialogs, focus traps and shortcuts get them.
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

/** In right-to-left languages, submenus open on the left, so the left and right arrow keys change places. */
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
  if (isLetter(event)) {
    event.preventDefault();
    event.stopPropagation();
    focusByName(event);
    return;
  }
  // Keep these keys from scrolling the page.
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
  // Tab moves through the entries like the arrow keys.
  const key = event.shiftKey ? 'ArrowUp' : 'ArrowDown';
  window.dispatchEvent(new KeyboardEvent('keydown', { key }));
}

/** Returns true for shortcuts, which close the menu and then act on the page. */
const isForPage = (event: KeyboardEvent) =>
  event.isTrusted && isCharacterKey(event) && hasModifier(event);

const hasModifier = ({ ctrlKey, metaKey, altKey }: KeyboardEvent) => ctrlKey || metaKey || altKey;

/** Returns true for keys that type a character, except for Space, which selects an entry. */
const isLetter = (event: KeyboardEvent) => isCharacterKey(event) && event.key !== ' ';

/** Focuses the entry whose name begins with the typed letters. If there is none, focuses the menu itself. */
function focusByName({ key, timeStamp }: KeyboardEvent): void {
  typed.text = (timeStamp - typed.at < TYPING_PAUSE_MS ? typed.text : '') + key.toLowerCase();
  typed.at = timeStamp;
  const menu = document.querySelector<HTMLElement>('.contexify');
  const hasName = ({ textContent }: Element) =>
    textContent.replace(ICONS, '').trim().toLowerCase().startsWith(typed.text);
  menu?.focus();
  for (const _ of menu?.querySelectorAll('[role="menuitem"]') ?? []) {
    // Move the focus step by step, because the library counts the entries.
    window.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown' }));
    if (document.activeElement && hasName(document.activeElement)) return;
  }
  menu?.focus();
}

/** Moves the focus to the next or the previous entry, even if the mouse has focused the current one. */
function moveFocus(menu: Element, step: 1 | -1): void {
  const entries = [
    ...menu.querySelectorAll<HTMLElement>('[role="menuitem"]:not([aria-disabled="true"])'),
  ];
  const current = entries.indexOf(document.activeElement as HTMLElement);
  const next = current < 0 && step < 0 ? -1 : current + step;
  entries.at(next % entries.length)?.focus();
}
