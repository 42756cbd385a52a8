/** One open menu: a list of items on top of everything else. */
import type { PageMenuItem } from '../window/menu';
import { addStyles, layer, rememberFocus } from './layer';
import { runMenuKey, takeKeys } from './menu_keys';

/** Releasing the mouse button chooses an item only if the mouse has moved at least this many pixels. */
const DRAG_DISTANCE = 5;
const EDGE = 4;

addStyles(
  layer,
  `
.menu {
  position: fixed;
  /* Otherwise the browser aligns dialogs with the right edge of right-to-left pages. */
  inset: auto;
  margin: 0;
  padding: 4px;
  min-width: 180px;
  max-width: calc(100vw - ${2 * EDGE}px);
  max-height: calc(100vh - ${2 * EDGE}px);
  overflow-y: auto;
  scrollbar-color: rgb(128 128 128 / 60%) transparent;
  border: 1px solid var(--menu-border, #3a3a3a);
  border-radius: 8px;
  background: var(--menu-background, #1e1e1e);
  color: inherit;
  font: inherit;
  box-shadow: 0 6px 24px rgb(0 0 0 / 35%);
  outline: none;
}
.menu::backdrop { background: none; }
.menu button {
  display: flex;
  gap: 32px;
  justify-content: space-between;
  width: 100%;
  padding: 5px 10px;
  border: 0;
  border-radius: 5px;
  background: none;
  text-align: start;
  white-space: nowrap;
  outline: none;
}
.menu button:focus { background: var(--menu-highlight, #3d3d3d); }
.menu button[aria-disabled='true'] { opacity: 0.45; }
.menu button span { overflow: hidden; text-overflow: ellipsis; unicode-bidi: plaintext; }
.menu kbd { font: inherit; opacity: 0.6; direction: ltr; }
.menu hr { margin: 4px 6px; border: 0; border-top: 1px solid var(--menu-border, #3a3a3a); }
.menu hr:is(:first-child, :last-child, hr + hr) { display: none; }
`,
);

/** Functions that open the other menus of the menu bar. Undefined for context menus. */
type MenuNeighbours = {
  step: (direction: 1 | -1) => void;
  /** Called when the mouse moves or clicks outside the menu. Returns false if the menu should close. */
  visit: (event: PointerEvent) => boolean;
};

type MenuPlace = {
  x: number;
  y: number;
  /** If true, `x` is the right edge of the menu, as in right-to-left pages. */
  isFromEnd?: boolean;
};

type OpenMenu = {
  items: PageMenuItem[];
  place: MenuPlace;
  label?: string;
  hasFocusOnFirst?: boolean;
  neighbours?: MenuNeighbours;
};

let closeOpenMenu: (() => void) | undefined;

window.addEventListener('blur', () => closeOpenMenu?.());
window.addEventListener('resize', () => closeOpenMenu?.());

/** Resolves to the chosen command, or to undefined if the menu was closed. */
export function openMenu({
  items,
  place,
  label,
  hasFocusOnFirst = true,
  neighbours,
}: OpenMenu): Promise<number | undefined> {
  closeOpenMenu?.();
  const restoreFocus = rememberFocus();
  const menu = drawMenu(items, label);
  const buttons = [...menu.querySelectorAll<HTMLElement>('[data-command]')];
  layer.append(menu);
  menu.showModal();
  placeMenu(menu, place);
  if (hasFocusOnFirst) buttons[0]?.focus();
  else menu.focus();

  return new Promise(resolve => {
    const close = (command?: number) => {
      closeOpenMenu = undefined;
      takeKeys(undefined);
      menu.remove();
      restoreFocus();
      resolve(command);
    };
    const choose = (target: EventTarget | null) => {
      const command = target instanceof Element ? findButton(target)?.dataset.command : undefined;
      if (command !== undefined) close(Number(command));
    };
    closeOpenMenu = close;
    takeKeys(event => runMenuKey(event, { buttons, close, choose, step: neighbours?.step }));
    followMouse(menu, { place, close, choose, neighbours });
  });
}

export function closeMenu(): void {
  closeOpenMenu?.();
}

function drawMenu(items: PageMenuItem[], label = ''): HTMLDialogElement {
  const menu = document.createElement('dialog');
  menu.className = 'menu';
  menu.role = 'menu';
  menu.ariaLabel = label;
  menu.tabIndex = -1;
  menu.append(...items.map(item => (item ? drawItem(item) : document.createElement('hr'))));
  return menu;
}

function drawItem(item: NonNullable<PageMenuItem>): HTMLElement {
  const button = document.createElement('button');
  button.role = 'menuitem';
  button.tabIndex = -1;
  const text = document.createElement('span');
  text.textContent = item.label;
  button.append(text);
  if (item.keyLabel) {
    const keys = document.createElement('kbd');
    keys.textContent = item.keyLabel;
    button.append(keys);
  }
  if (item.isEnabled) button.dataset.command = String(item.command);
  else button.ariaDisabled = 'true';
  return button;
}

/** Places the menu next to the given point, inside the window. */
function placeMenu(menu: HTMLElement, { x, y, isFromEnd = false }: MenuPlace): void {
  const { offsetWidth: width, offsetHeight: height } = menu;
  const keepInside = (start: number, size: number, room: number) =>
    Math.max(EDGE, Math.min(start, room - size - EDGE));
  menu.style.left = `${keepInside(isFromEnd ? x - width : x, width, innerWidth)}px`;
  menu.style.top = `${keepInside(y, height, innerHeight)}px`;
}

function followMouse(
  menu: HTMLElement,
  {
    place,
    close,
    choose,
    neighbours,
  }: {
    place: MenuPlace;
    close: () => void;
    choose: (target: EventTarget | null) => void;
    neighbours?: MenuNeighbours;
  },
): void {
  const isOutside = ({ clientX, clientY }: PointerEvent) => {
    const { left, right, top, bottom } = menu.getBoundingClientRect();
    return clientX < left || clientX > right || clientY < top || clientY > bottom;
  };
  let start: { x: number; y: number } | undefined;
  menu.addEventListener('pointermove', event => {
    start ??= { x: event.clientX, y: event.clientY };
    if (isOutside(event)) neighbours?.visit(event);
    else findButton(event.target as Element)?.focus();
  });
  menu.addEventListener('pointerdown', event => {
    if (isOutside(event) && !neighbours?.visit(event)) close();
  });
  // An item can be chosen by a click, or by pressing the button, moving to the item and releasing.
  menu.addEventListener('pointerup', event => {
    const from = start ?? place;
    const distance = Math.hypot(event.clientX - from.x, event.clientY - from.y);
    if (distance > DRAG_DISTANCE) choose(event.target);
  });
  menu.addEventListener('click', event => choose(event.target));
  menu.addEventListener('contextmenu', event => event.preventDefault());
  menu.addEventListener('close', () => close());
}

function findButton(element: Element): HTMLElement | null {
  return element.closest<HTMLElement>('[data-command]');
}
