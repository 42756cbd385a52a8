import { type FocusEvent, use, useEffect, useRef } from 'react';
import { DialogStateContext } from '../../ui/dialog/dialog_state';

/**
 * If the user removes the focused chat, for example by blocking it, focuses the row beside it. Otherwise
 * nothing would have the focus, and Tab would start at the top of the window. Returns the event handlers for
 * the list.
 */
export function useRowFocus(ids: string[]) {
  const { topModal } = use(DialogStateContext);
  const focused = useRef<{ row: Element; beside: Array<Element | null> }>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a row may be removed before or after its dialog closes
  useEffect(() => {
    const last = focused.current;
    if (!last || last.row.isConnected || document.activeElement !== document.body) return;
    const next = last.beside.find(row => row?.isConnected);
    if (next instanceof HTMLElement) next.focus({ preventScroll: true });
  }, [ids, topModal]);
  return {
    onFocus({ target }: FocusEvent) {
      const row = target.closest('[role="button"]') ?? target;
      focused.current = { row, beside: [row.nextElementSibling, row.previousElementSibling] };
    },
    onBlur({ relatedTarget }: FocusEvent) {
      // The chat's menu and its dialogs return the focus.
      if (relatedTarget && !relatedTarget.closest('[role="menu"], [role="dialog"]')) {
        focused.current = null;
      }
    },
  };
}
