/**
 * The layer above the page in which the runtime draws menus and dialogs. Its styles and events are separate
 * from the page's.
 */
const STYLES = `
:host {
  all: initial !important;
  display: block !important;
  position: fixed !important;
  inset: 0 0 auto 0 !important;
  z-index: 2147483647 !important;
  font: 14px/1.4 system-ui, sans-serif !important;
  color: var(--menu-text, #f0f0f0) !important;
  color-scheme: dark;
  user-select: none !important;
}
* { box-sizing: border-box; }
button, input { font: inherit; color: inherit; }
`;

const OWN_EVENTS = [
  'click',
  'dblclick',
  'contextmenu',
  'focusin',
  'focusout',
  'input',
  'keydown',
  'keyup',
  'mousedown',
  'mouseup',
  'pointerdown',
  'pointerup',
  'wheel',
];

export const layer = createLayer();

function createLayer(): ShadowRoot {
  const host = document.createElement('div');
  for (const type of OWN_EVENTS) host.addEventListener(type, event => event.stopPropagation());
  // Add the layer next to the body, because the application may replace the body's content.
  document.documentElement.append(host);
  const root = host.attachShadow({ mode: 'open' });
  addStyles(root, STYLES);
  return root;
}

/** Adds styles without a style element, which the page's content security policy may forbid. */
export function addStyles(root: ShadowRoot, styles: string): void {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(styles);
  root.adoptedStyleSheets.push(sheet);
}

/** Returns a function that restores the current focus and selection of the page. */
export function rememberFocus(): () => void {
  const element = findFocused();
  const selection = document.getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : undefined;
  return () => {
    if (element instanceof HTMLElement && element.isConnected) {
      element.focus({ preventScroll: true });
    }
    const isField = element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;
    if (!range || isField || !range.startContainer.isConnected) return;
    selection?.removeAllRanges();
    selection?.addRange(range);
  };
}

/** Returns the element with the focus, even if it is in a shadow tree. */
function findFocused(): Element | null {
  let element = document.activeElement;
  while (element?.shadowRoot?.activeElement) element = element.shadowRoot.activeElement;
  return element;
}
