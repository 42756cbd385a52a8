import { useEffect, useState } from 'react';
import { isButtonClickKey } from '../../../ui/keyboard/key_predicates';

/** Two presses of a key within this time count as a double press. */
const DOUBLE_PRESS_MS = 500;

/** If the component has the focus when it closes, returns the focus to the element that had it before. */
export function useReturnFocus(): void {
  const [opener] = useState(() => document.activeElement);
  useEffect(
    () => () => {
      const isLost = document.activeElement === document.body;
      if (!isLost || !(opener instanceof HTMLElement)) return;
      opener.focus();
      ignoreDoublePress(opener);
    },
    [opener],
  );
}

/**
 * Ignores the second half of a double press on the element. It was meant for the component that has closed,
 * and would open it again.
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
