import type { ModalSlotId } from '../../../shared/dialogs';
import { isEnterKey } from '../../../ui/keyboard/key_predicates';
import { isEditableTarget } from '../../../ui/keyboard/keys';
import { useIsInScope } from './focus_scope';
import { useWindowKeyDown } from './use_window_key_down';

/**
 * Enter confirms a dialog, unless a button, a link or a text field has the focus. It also
 * confirms while a selected person has the focus. Otherwise it would deselect whom the user has just clicked.
 */
export function useEnterKey(modalId: ModalSlotId, handler: () => void): void {
  const isLive = useIsInScope({ scope: modalId });
  useWindowKeyDown(event => {
    if (!isLive || !isEnterKey(event) || isOnControl(event.target)) return;
    event.preventDefault();
    handler();
  });
}

function isOnControl(target: EventTarget | null): boolean {
  const isOnButton =
    target instanceof Element &&
    target.closest('button:not([aria-pressed="true"]), a, [role="button"]');
  return Boolean(isOnButton) || isEditableTarget(target);
}
