import { type RefObject, useEffect } from 'react';

/**
 * Focuses the element when it appears, if nothing else has the focus. For example, the button that starts a
 * call loses the focus, because the call disables it. With `isForced`, focuses it in any case. It waits
 * until a chat that opens at the same time has focused its text field.
 */
export function useFocusIfLost(element: RefObject<HTMLElement | null>, isForced = false): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: moves the focus only when the element appears
  useEffect(() => {
    const { activeElement } = document;
    const isLost = activeElement === document.body || activeElement?.matches(':disabled');
    const focus = () => element.current?.focus({ preventScroll: true });
    if (isLost) focus();
    if (isForced) setTimeout(focus);
  }, []);
}
