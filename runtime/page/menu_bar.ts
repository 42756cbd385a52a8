/** The window's menu bar. Alt focuses and leaves it, as usual on desktops. */
import type { PageMenu, PageMenuBar } from '../window/menu';
import { ownHandlers, setup } from './connect';
import { addAccelerator } from './keys';
import { addStyles, layer, rememberFocus } from './layer';
import { findDirection, takeKeys } from './menu_keys';
import { closeMenu, openMenu } from './menu_popup';
import { notifyRuntime } from './own_calls';

const HEIGHT = 30;

addStyles(
  layer,
  `
.bar {
  display: flex;
  height: ${HEIGHT}px;
  padding: 2px 4px;
  border-bottom: 1px solid var(--menu-border, #3a3a3a);
  background: var(--menu-background, #1e1e1e);
}
.bar[hidden] { display: none; }
.bar button {
  padding: 0 10px;
  border: 0;
  border-radius: 5px;
  background: none;
  outline: none;
}
.bar button:is(:focus, :hover, [aria-expanded='true']) { background: var(--menu-highlight, #3d3d3d); }
.bar.has-keys u { text-decoration: underline; }
.bar u { text-decoration: none; }
`,
);

const bar = document.createElement('div');
bar.className = 'bar';
bar.role = 'menubar';
layer.append(bar);

let menus: PageMenu[] = [];
/** If true, the bar is hidden until Alt is pressed. */
let isAutoHiding = true;
let removeAccelerators: (() => void)[] = [];
/** The index of the open menu, or of the focused label if none is open. */
let current: number | undefined;
let leave = () => {};
let isAltAlone = false;

showBar(setup.menuBar);
ownHandlers.listen('runtime:menu-bar', showBar);
window.addEventListener('keydown', noticeAlt, { capture: true });
window.addEventListener('keyup', enterByAlt, { capture: true });
window.addEventListener('pointerdown', () => {
  isAltAlone = false;
});
window.addEventListener('blur', () => {
  isAltAlone = false;
  leaveBar();
});

function showBar(next: PageMenuBar): void {
  leaveBar();
  ({ menus, isAutoHiding } = next);
  for (const remove of removeAccelerators) remove();
  removeAccelerators = menus.flatMap(({ items }) =>
    items.flatMap(item =>
      item?.isEnabled
        ? item.keys.map(keys => addAccelerator(keys, () => runCommand(item.command)))
        : [],
    ),
  );
  bar.replaceChildren(...menus.map(drawLabel));
  const isShown = menus.length > 0 && !isAutoHiding;
  bar.hidden = !isShown;
  const { style } = document.documentElement;
  style.setProperty('--menu-bar-height', isShown ? `${HEIGHT}px` : '0px');
  style.setProperty('--window-height', 'calc(100vh - var(--menu-bar-height))');
  style.setProperty('padding-top', 'var(--menu-bar-height)');
  style.setProperty('box-sizing', 'border-box');
}

function drawLabel({ label }: PageMenu, index: number): HTMLElement {
  const button = document.createElement('button');
  button.role = 'menuitem';
  button.tabIndex = -1;
  button.ariaHasPopup = 'menu';
  const [, before = '', letter = '', after = ''] = /^(.*?)&([^&])(.*)$/s.exec(label) ?? ['', label];
  if (letter) {
    const mark = document.createElement('u');
    mark.textContent = letter;
    button.append(before, mark, after);
  } else button.append(before);
  button.addEventListener('pointerdown', event => {
    event.preventDefault();
    void open(index, { hasFocusOnFirst: false });
  });
  // Open the menu for screen readers as well, which send a click without pressing a mouse button.
  button.addEventListener('click', event => {
    if (event.detail === 0) void open(index);
  });
  return button;
}

async function open(index: number, { hasFocusOnFirst = true } = {}): Promise<void> {
  const button = bar.children[index] as HTMLElement;
  const isLeftToRight = getComputedStyle(bar).direction === 'ltr';
  const { left, right, bottom } = button.getBoundingClientRect();
  enterBar(index);
  button.ariaExpanded = 'true';
  const command = await openMenu({
    items: menus[index].items,
    label: button.textContent ?? '',
    place: { x: isLeftToRight ? left : right, y: bottom, isFromEnd: !isLeftToRight },
    hasFocusOnFirst,
    neighbours: {
      step: direction => void open((index + direction + menus.length) % menus.length),
      visit: event => visitLabel(event, index),
    },
  });
  button.ariaExpanded = 'false';
  // Don't leave the bar if the user has moved on to another of its menus.
  if (current === index) leaveBar();
  if (command !== undefined) runCommand(command);
}

/**
 * Opens the menu whose label is under the mouse. The open menu calls this function, because the bar gets no
 * events while a menu is open. Returns false after a click that should close the open menu.
 */
function visitLabel({ type, clientX, clientY }: PointerEvent, from: number): boolean {
  const index = [...bar.children].findIndex(button => {
    const { left, right, top, bottom } = button.getBoundingClientRect();
    return clientX >= left && clientX < right && clientY >= top && clientY < bottom;
  });
  if (index < 0 || index === from) return type !== 'pointerdown';
  void open(index, { hasFocusOnFirst: false });
  return true;
}

/**
 * Focuses a label of the menu bar. Remembers the page's focus and selection, which are restored afterwards.
 */
function enterBar(index: number): void {
  if (current === undefined) {
    leave = rememberFocus();
    bar.hidden = false;
  }
  current = index;
}

function leaveBar(): void {
  if (current === undefined) return;
  current = undefined;
  closeMenu();
  takeKeys(undefined);
  bar.classList.remove('has-keys');
  bar.hidden = isAutoHiding;
  leave();
}

function focusLabel(index: number): void {
  enterBar(index);
  bar.classList.add('has-keys');
  (bar.children[index] as HTMLElement).focus();
  takeKeys(runBarKey);
}

function runBarKey(event: KeyboardEvent): void {
  const index = current ?? 0;
  switch (event.key) {
    case 'ArrowRight':
    case 'ArrowLeft':
      focusLabel((index + findDirection(event.key) + menus.length) % menus.length);
      break;
    case 'ArrowDown':
    case 'ArrowUp':
    case 'Enter':
    case ' ':
      void open(index);
      break;
    case 'Escape':
    case 'Tab':
    case 'Alt':
    case 'F10':
      leaveBar();
      break;
    default:
      openByLetter(event);
  }
}

function noticeAlt(event: KeyboardEvent): void {
  if (menus.length === 0) return;
  isAltAlone = event.key === 'Alt' && !event.repeat && !event.ctrlKey && !event.shiftKey;
  if (event.altKey && !event.ctrlKey && event.key !== 'Alt' && openByLetter(event)) {
    event.stopImmediatePropagation();
  }
}

function enterByAlt(event: KeyboardEvent): void {
  if (event.key === 'Alt' && isAltAlone) focusLabel(0);
  isAltAlone = false;
}

function openByLetter({ key }: KeyboardEvent): boolean {
  const index = [...bar.querySelectorAll('button')].findIndex(
    button => button.querySelector('u')?.textContent?.toLowerCase() === key.toLowerCase(),
  );
  if (index >= 0) void open(index);
  return index >= 0;
}

function runCommand(command: number): void {
  notifyRuntime('runtime:menu-command', command);
}
