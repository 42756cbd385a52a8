import { useEffect, useEffectEvent } from 'react';

/**
 * Calls `onKeyDown` for every key press in the window, unless another handler has already used it. Handlers
 * with `isOnTop` come first.
 */
export function useWindowKeyDown(
  onKeyDown: (event: KeyboardEvent) => void,
  { isOnTop = false } = {},
): void {
  const handle = useEffectEvent((event: KeyboardEvent) => {
    if (!event.defaultPrevented && !event.isComposing) onKeyDown(event);
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => handle(event);
    window.addEventListener('keydown', listener, isOnTop);
    return () => window.removeEventListener('keydown', listener, isOnTop);
  }, [isOnTop]);
}
