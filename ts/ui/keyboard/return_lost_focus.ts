import { isButtonClickKey, isEscapeKey } from './key_predicates';

/** How many elements to remember. The newest ones may have disappeared together, with a whole page. */
const MOST_REMEMBERED = 20;

/** Two presses of a key within this time count as a double press. */
const DOUBLE_PRESS_MS = 500;

/**
 * When the user presses a button and it disappears, or Escape closes a page, focuses the element that had the
 * focus before. Otherwise nothing would have it. A button that is disabled while its action runs gets the
 * focus back afterwards.
 *
 * Ignores elements that disappear without a key press or click, since lists remove the rows that are scrolled
 * out of view.
 */
export function returnLostFocus(): void {
  /** The elements that had the focus, the newest first. */
  let previous: HTMLElement[] = [];
  let pressed: Element | null = null;
  const notePress = () => {
    pressed = document.activeElement;
  };
  window.addEventListener('click', notePress, { capture: true });
  window.addEventListener(
    'keydown',
    event => {
      if (isButtonClickKey(event) || isEscapeKey(event)) notePress();
    },
    { capture: true },
  );
  document.addEventListener('focusin', ({ target }) => {
    const others = previous.filter(element => element !== target && element.isConnected);
    previous = [target as HTMLElement, ...others].slice(0, MOST_REMEMBERED);
  });
  document.addEventListener('focusout', ({ target, relatedTarget }) => {
    if (relatedTarget || target !== pressed) return;
    const lost = target as HTMLElement;
    if (lost.matches(':disabled')) {
      waitUntilEnabled(lost, () => ifNothingHasFocus(() => lost.focus({ preventScroll: true })));
      return;
    }
    ifNothingHasFocus(() => {
      const element = canHaveFocus(lost) ? undefined : previous.find(isInSight);
      if (!element) return;
      element.focus({ preventScroll: true });
      ignoreDoublePress(element);
    });
  });
}

/** Waits until the current change is drawn, because what appears may take the focus itself. */
function ifNothingHasFocus(run: () => void): void {
  requestAnimationFrame(() =>
    setTimeout(() => {
      if (document.activeElement === document.body) run();
    }),
  );
}

function waitUntilEnabled(element: HTMLElement, run: () => void): void {
  const observer = new MutationObserver(() => {
    observer.disconnect();
    run();
  });
  observer.observe(element, { attributeFilter: ['disabled'] });
}

const canHaveFocus = (element: Element) =>
  element.isConnected &&
  !element.matches(':disabled') &&
  element.checkVisibility({ visibilityProperty: true });

/** Returns true if the element can have the focus and is not scrolled out of the window. */
function isInSight(element: Element): boolean {
  const { top, bottom } = element.getBoundingClientRect();
  return canHaveFocus(element) && bottom > 0 && top < window.innerHeight;
}

/**
 * Ignores the second half of a double press on the element. It was meant for the one that has disappeared,
 * and might open it again.
 */
function ignoreDoublePress(element: HTMLElement): void {
  const start = performance.now();
  const controller = new AbortController();
  const ignore = (event: KeyboardEvent) => {
    if (performance.now() - start > DOUBLE_PRESS_MS) controller.abort();
    else if (isButtonClickKey(event)) event.preventDefault();
  };
  element.addEventListener('keydown', ignore, { signal: controller.signal });
}
