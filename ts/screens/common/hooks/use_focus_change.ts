import { type RefObject, useEffectEvent, useLayoutEffect } from 'react';

/**
 * Calls `onChange` with the focused element when it is this element or one inside it, and with null when they
 * lose the focus. React has such events, too, but not while it changes the page itself, for example when a
 * dialog closes and returns the focus.
 */
export function useFocusChange(
  element: RefObject<HTMLElement | null>,
  onChange: (focused: Element | null) => void,
): void {
  const change = useEffectEvent(onChange);
  useLayoutEffect(() => {
    const { current } = element;
    const onFocus = ({ target }: FocusEvent) => change(target as Element);
    const onBlur = () => change(null);
    current?.addEventListener('focusin', onFocus);
    current?.addEventListener('focusout', onBlur);
    return () => {
      current?.removeEventListener('focusin', onFocus);
      current?.removeEventListener('focusout', onBlur);
      if (current?.contains(document.activeElement)) onBlur();
    };
  }, [element]);
}
