/**
 * What dialogs need to know about their window: which dialog is on top, and whether there is a call. Windows
 * without dialogs use the default values.
 */
import { createContext, type ReactNode, use } from 'react';
import type { ModalSlotId } from '../../shared/dialogs';

interface DialogState {
  /** The dialog that was opened last. */
  topModal?: ModalSlotId;
  /**
   * While a call rings, focus traps pause and Escape does not close dialogs, so that the call gets the key
   * presses.
   */
  isCallRinging: boolean;
  /** The most important buttons of the current call. The dialog on top shows them, because it covers the call. */
  callButtons?: ReactNode;
}

export const DialogStateContext = createContext<DialogState>({ isCallRinging: false });

export function useIsTopModal(modalId?: ModalSlotId): boolean {
  const { topModal } = use(DialogStateContext);
  return modalId !== undefined && topModal === modalId;
}
