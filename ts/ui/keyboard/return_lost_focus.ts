import { isButtonClickKey, isEnterKey, isEscapeKey } from './key_predicates';
import { isEditableTarget } from './keys';

/** How many elements to remember. The newest ones may have disappeared together, with a whole page. */
const MOST_REMEMBERED = 20;

/**
 * When the user presses a button and it disappears, or Escape closes a page, focuses the element that had the
 * focus before. Otherwise nothing would have it. A button that is disabled while its action runs gets the
 * focus back afterwards.
 *
 * Ignores elements that disappear without a key press or click, since lists remove the rows that are scrolled
 * out of view. Also ignores the text field of a chat: when it disappears while the user is typing, the next space
 * would press the button that gets the focus.
 */
export function returnLostFocus(): void {
  /** The elements that had the focus, the newest first. */
  let previous: HTMLElement[] = [];
  /** The focused element if the user's last action was to press it. */
  let pressed: Element | null = null;
  const noteAction = (event: Event) => {
    pressed = isPress(event) ? document.activeElement : null;
  };
  for (const action of ['click', 'keydown', 'pointerdown', 'wheel']) {
    window.addEventListener(action, noteAction, { capture: true, passive: true });
  }
  document.addEventListener('focusin', ({ target }) => {
    const others = previous.filter(element => element !== target && element.isConnected);
    previous = [target as HTMLElement, ...others].slice(0, MOST_REMEMBERED);
  });
  const focusPrevious = () => previous.find(isInSight)?.focus({ preventScroll: true });
  document.addEventListener('focusout', ({ target, relatedTarget }) => {
    if (relatedTarget || target !== pressed) return;
    const lost = target as HTMLElement;
    const wasDisabled = lost.matches(':disabled');
    const restore = () => {
      if (!canHaveFocus(lost)) focusPrevious();
      else if (wasDisabled) lost.focus({ preventScroll: true });
    };
    if (wasDisabled) waitWhileDisabled(lost, () => ifNothingHasFocus(restore));
    else ifNothingHasFocus(restore);
  });
}

/** Returns true for a click, and for keys that press a button, send a form or close a page. */
function isPress(event: Event): boolean {
  const { activeElement } = document;
  if (activeElement instanceof HTMLElement && activeElement.isContentEditable) return false;
  if (!(event instanceof KeyboardEvent)) return event.type === 'click';
  const isTyping = isEditableTarget(activeElement) && !isEnterKey(event);
  return isEscapeKey(event) || (isButtonClickKey(event) && !isTyping);
}

/** Waits until the current change is drawn, because what appears may take the focus itself. */
function ifNothingHasFocus(run: () => void): void {
  requestAnimationFrame(() =>
    setTimeout(() => {
      if (document.activeElement === document.body) run();
    }),
  );
}

/** Runs the callback when the element is enabled or removed, unless another one gets the focus before. */
function waitWhileDisabled(element: HTMLElement, run: () => void): void {
  const observer = new MutationObserver(() => {
    if (element.isConnected && element.matches(':disabled')) return;
    observer.disconnect();
    run();
  });
  observer.observe(document, { subtree: true, childList: true, attributeFilter: ['disabled'] });
  document.addEventListener('focusin', () => observer.disconnect(), { once: true });
}

export const canHaveFocus = (element: Element) =>
  element.isConnected &&
  !element.matches(':disabled, [inert] *') &&
  element.checkVisibility({ visibilityProperty: true });

/** Returns true if the element can have the focus and is not scrolled out of the window. */
function isInSight(element: Element): boolean {
  const { top, bottom } = element.getBoundingClientRect();
  return canHaveFocus(element) && bottom > 0 && top < window.innerHeight;
}
