/** Handles the keyboard while a menu is open. */
import { layer } from './layer';

type OpenMenu = {
  /** The items that can be chosen. */
  buttons: HTMLElement[];
  close: () => void;
  choose: (target: Element | null) => void;
  /** Opens the next or previous menu of the menu bar. Undefined for context menus. */
  step?: (direction: 1 | -1) => void;
};

let handleKey: ((event: KeyboardEvent) => void) | undefined;

for (const type of ['keydown', 'keyup', 'keypress'] as const) {
  window.addEventListener(
    type,
    event => {
      if (!handleKey) return;
      // The page must not react to key presses that are meant for a menu.
      event.stopImmediatePropagation();
      event.preventDefault();
      if (type === 'keydown') handleKey(event);
    },
    { capture: true },
  );
}

/** Sends all key presses to `handle` instead of the page. Call `takeKeys(undefined)` to end this. */
export function takeKeys(handle: typeof handleKey): void {
  handleKey = handle;
}

export function runMenuKey(
  { key }: KeyboardEvent,
  { buttons, close, choose, step }: OpenMenu,
): void {
  const focused = layer.activeElement;
  const current = buttons.indexOf(focused as HTMLElement);
  const focusItem = (index: number) => buttons.at(index % buttons.length)?.focus();
  if (key === 'ArrowDown') focusItem(current + 1);
  else if (key === 'ArrowUp') focusItem(current < 0 ? -1 : current - 1);
  else if (key === 'Home') focusItem(0);
  else if (key === 'End') focusItem(-1);
  else if (key === 'ArrowRight' || key === 'ArrowLeft') step?.(findDirection(key));
  else if (key === 'Enter' || key === ' ') choose(focused);
  else if (['Escape', 'Tab', 'Alt', 'F10'].includes(key)) close();
  else if (key.length === 1) chooseByLetter(key.toLowerCase(), current, { buttons, choose });
}

/**
 * Returns 1 for the arrow key that leads to the next menu in the bar, and −1 for the other one. In
 * right-to-left pages, the next menu is on the left.
 */
export function findDirection(key: string): 1 | -1 {
  const isLeftToRight = getComputedStyle(layer.host).direction === 'ltr';
  return (key === 'ArrowRight') === isLeftToRight ? 1 : -1;
}

/** Focuses the next item that begins with the letter. If there is only one such item, chooses it. */
function chooseByLetter(
  letter: string,
  current: number,
  { buttons, choose }: Pick<OpenMenu, 'buttons' | 'choose'>,
): void {
  const found = buttons.filter(({ textContent }) => textContent?.toLowerCase().startsWith(letter));
  const next = found.find(button => buttons.indexOf(button) > current) ?? found[0];
  if (found.length === 1) choose(next);
  else next?.focus();
}
