import { useEffect } from 'react';

/**
 * For dialogs and other overlays. If the first click of a double click has opened or closed the overlay,
 * ignores the second one, which would hit another element.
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
