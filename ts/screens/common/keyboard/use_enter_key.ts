import type { ModalSlotId } from '../../../shared/dialogs';
import { isEnterKey } from '../../../ui/keyboard/key_predicates';
import { useIsInScope } from './focus_scope';
import { useWindowKeyDown } from './use_window_key_down';

/** Enter does what a dialog is there for, wherever the focus is; but on a button it is that button's. */
export function useEnterKey(modalId: ModalSlotId, handler: () => void): void {
  const isLive = useIsInScope({ scope: modalId });
  useWindowKeyDown(event => {
    // the press that opened the dialog may still be held
    if (!isLive || !isEnterKey(event) || event.repeat || isOnButton(event.target)) return;
    event.preventDefault();
    handler();
  });
}

function isOnButton(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest('button, a, [role="button"]') !== null;
}
