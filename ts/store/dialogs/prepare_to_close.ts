import type { ModalSlotId } from '../../shared/dialogs';
import { dispatch, getState } from '../page_store';
import { closeModal } from './slice';

/**
 * Returns a function that closes the dialog that is open now. Call it when the change that was made there is
 * saved. If the user has closed the dialog since, it does nothing and returns false, even if the dialog was opened
 * again.
 */
export function prepareToClose(slot: ModalSlotId): () => boolean {
  const options = getState()?.modals[slot];
  return () => {
    const isOpen = Boolean(options) && getState()?.modals[slot] === options;
    if (isOpen) dispatch(closeModal(slot));
    return isOpen;
  };
}
