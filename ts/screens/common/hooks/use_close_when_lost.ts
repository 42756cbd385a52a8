import { useLayoutEffect } from 'react';
import type { ModalSlotId } from '../../../shared/dialogs';
import { closeModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';

/**
 * Closes a dialog when its content no longer exists. If the dialog only returned null, it would stay open
 * invisibly and block the keyboard.
 */
export function useCloseWhenLost(slot: ModalSlotId, isLost: boolean): void {
  const dispatch = useAppDispatch();
  useLayoutEffect(() => {
    if (isLost) dispatch(closeModal(slot));
  }, [isLost, slot, dispatch]);
}
