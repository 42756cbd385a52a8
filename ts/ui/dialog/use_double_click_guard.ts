import { useEffect } from 'react';

/**
 * For whatever covers the window. When the first half of a double click has opened or closed it, the
 * second is not meant for what lies there now.
 */
export function useDoubleClickGuard(): void {
  useEffect(() => {
    swallowRestOfDoubleClick();
    return swallowRestOfDoubleClick;
  }, []);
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
