import { type RefObject, useEffect } from 'react';

/**
 * Focuses the element when it appears, if nothing else has the focus. For example, the button that starts a
 * call loses the focus, because the call disables it. With `isFirst`, focuses it in any case, after the text
 * field of a chat that opens at the same time.
 */
export function useFocusIfLost(element: RefObject<HTMLElement | null>, isFirst = false): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: moves the focus only when the element appears
  useEffect(() => {
    const { activeElement } = document;
    const isLost = activeElement === document.body || activeElement?.matches(':disabled');
    const focus = () => element.current?.focus({ preventScroll: true });
    if (isLost) focus();
    if (isFirst) setTimeout(focus);
  }, []);
}
