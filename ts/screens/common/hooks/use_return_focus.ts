import { useEffect, useState } from 'react';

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
      ignoreRestOfPress(opener);
    },
    [opener],
  );
}

/**
 * Ignores Enter and Space on the element while the key is held down, and the second half of a double press.
 * They were meant for the component that has closed, and would open it again.
 */
function ignoreRestOfPress(element: HTMLElement): void {
  const start = performance.now();
  const controller = new AbortController();
  const ignore = (event: KeyboardEvent) => {
    const isRest = event.repeat || performance.now() - start < DOUBLE_PRESS_MS;
    if (!isRest) controller.abort();
    else if (event.key === 'Enter' || event.key === ' ') event.preventDefault();
  };
  element.addEventListener('keydown', ignore, { signal: controller.signal });
}
