import { useLayoutEffect } from 'react';
import type { ModalSlotId } from '../../../shared/dialogs';
import { closeModal } from '../../../store/dialogs/slice';
import { useAppDispatch } from '../../../store/hooks';

/**
 * A dialog that has nothing to show any more closes, in the moment in which it is gone from the window. If it
 * only drew nothing, it would keep all keys.
 */
export function useCloseWhenLost(slot: ModalSlotId, isLost: boolean): void {
  const dispatch = useAppDispatch();
  useLayoutEffect(() => {
    if (isLost) dispatch(closeModal(slot));
  }, [isLost, slot, dispatch]);
}
