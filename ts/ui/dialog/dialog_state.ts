/** What the window tells its dialogs and traps. Windows without dialogs of their own leave it be. */
import { createContext, use } from 'react';
import type { ModalSlotId } from '../../shared/dialogs';

export interface DialogState {
  /** The dialog that was opened last. */
  topModal?: ModalSlotId;
  /** The call's keys come first: traps pause, and Escape leaves the dialogs alone. */
  isCallRinging: boolean;
}

export const DialogStateContext = createContext<DialogState>({ isCallRinging: false });

export function useIsTopModal(modalId?: ModalSlotId): boolean {
  const { topModal } = use(DialogStateContext);
  return modalId !== undefined && topModal === modalId;
}
