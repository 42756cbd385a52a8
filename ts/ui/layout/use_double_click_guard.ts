import { useEffect } from 'react';

/**
 * Ignores the second click of a double click if the first one has opened or closed an overlay, such as a
 * dialog. The second click would hit an element that the user didn't mean.
 */
export function useDoubleClickGuard(isOpen = true): void {
  useEffect(() => {
    if (!isOpen) return;
    swallowRestOfDoubleClick();
    return swallowRestOfDoubleClick;
  }, [isOpen]);
}

function swallowRestOfDoubleClick(): void {
  const controller = new AbortController();
  const swallow = (event: MouseEvent) => {
    if (event.detail > 1) {
      event.preventDefault();
      event.stopPropagation();
    } else if (event.type === 'mousedown') controller.abort();
  };
  for (const type of ['mousedown', 'click', 'dblclick'] as const) {
    window.addEventListener(type, swallow, { capture: true, signal: controller.signal });
  }
}
