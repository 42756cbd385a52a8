/*
 * Lets components read the dialog state. Each slot hook returns the options of its dialog, or null
 * while it is closed, so one value tells both whether to show the dialog and with what.
 */
import type { ModalSlotId } from '../../shared/dialogs';
import { useAppSelector } from '../hooks';

/**
 * The dialog opened last is on top: for ['nickNameModal', 'groupMembersModal'] this gives
 * 'groupMembersModal', and for an empty stack null.
 */
export const useTopModalId = () => useAppSelector(state => state.modals.modalStack.at(-1) ?? null);
export const useIsTopModal = (modalId: ModalSlotId) => useTopModalId() === modalId;

const useSlot = <Slot extends ModalSlotId>(slot: Slot) =>
  useAppSelector(state => state.modals[slot]);

export const useConfirmModal = () => useSlot('confirmModal');
export const useUserSettingsModal = () => useSlot('userSettingsModal');
export const useOpenUrlModal = () => useSlot('openUrlModal');
export const useDebugMenuModal = () => useSlot('debugMenuModal');
export const useKeyboardShortcutsModal = () => useSlot('keyboardShortcutsModal');
export const useConversationSettingsModal = () => useSlot('conversationSettingsModal');
