import { useEffect } from 'react';

/**
 * For whatever lies over others. When the first half of a double click has opened or closed it, the
 * second is not meant for what is there now.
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
