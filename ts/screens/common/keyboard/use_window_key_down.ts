import { useEffect, useEffectEvent } from 'react';

/**
 * Hears every key of the window, but for those that somebody has taken already. What lies over others
 * hears them first.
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
