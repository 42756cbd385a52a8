import { type RefObject, useEffect } from 'react';

/**
 * Focuses the element when it appears, if nothing else has the focus. For example, the button that starts a
 * call loses the focus, because the call disables it.
 */
export function useFocusIfLost(element: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const { activeElement } = document;
    const isLost = activeElement === document.body || activeElement?.matches(':disabled');
    if (isLost) element.current?.focus({ preventScroll: true });
  }, [element]);
}
