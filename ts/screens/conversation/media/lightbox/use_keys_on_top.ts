import { use } from 'react';
import type { ModalSlotId } from '../../../../shared/dialogs';
import { DialogStateContext, useIsTopModal } from '../../../../ui/dialog/dialog_state';
import { useWindowKeyDown } from '../../../common/keyboard/use_window_key_down';

/**
 * Handles key presses anywhere in the window for a dialog without a frame. Ignores them while another dialog
 * or a ringing call is above it.
 */
export function useKeysOnTop(
  modalId: ModalSlotId,
  actions: Record<string, (() => void) | undefined>,
): void {
  const { isCallRinging } = use(DialogStateContext);
  const isOnTop = useIsTopModal(modalId) && !isCallRinging;
  useWindowKeyDown(event => {
    const act = actions[event.key];
    if (!isOnTop || !act) return;
    event.preventDefault();
    act();
  });
}
