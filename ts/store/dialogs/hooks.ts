import type { ModalSlotId } from '../../shared/dialogs';
import { useAppSelector } from '../hooks';

export const useTopModalId = () => useAppSelector(state => state.modals.modalStack.at(-1) ?? null);
export const useIsTopModal = (modalId: ModalSlotId) => useTopModalId() === modalId;

export const useConversationSettingsModalIsStandalone = () =>
  useAppSelector(({ modals: { conversationSettingsModal: dialog } }) =>
    Boolean(dialog && dialog.settingsModalPage !== 'default' && dialog.standalonePage),
  );

const useSlot = <Slot extends ModalSlotId>(slot: Slot) =>
  useAppSelector(state => state.modals[slot]);

export const useConfirmModal = () => useSlot('confirmModal');
export const useInviteContactModal = () => useSlot('inviteContactModal');
export const useAddModeratorsModal = () => useSlot('addModeratorsModal');
export const useRemoveModeratorsModal = () => useSlot('removeModeratorsModal');
export const useBanOrUnbanUserModal = () => useSlot('banOrUnbanUserModal');
export const useBlockOrUnblockUserModal = () => useSlot('blockOrUnblockModal');
export const useUpdateConversationDetailsModal = () => useSlot('updateConversationDetailsModal');
export const useUpdateGroupMembersModal = () => useSlot('groupMembersModal');
export const useUserProfileModal = () => useSlot('userProfileModal');
export const useChangeNickNameDialog = () => useSlot('nickNameModal');
export const useUserSettingsModal = () => useSlot('userSettingsModal');
export const useOnionPathDialog = () => useSlot('onionPathModal');
export const useEnterPasswordModal = () => useSlot('enterPasswordModal');
export const useDeleteAccountModal = () => useSlot('deleteAccountModal');
export const useReactListDialog = () => useSlot('reactListModal');
export const useReactClearAllDialog = () => useSlot('reactClearAllModal');
export const useEditProfilePictureModal = () => useSlot('editProfilePictureModal');
export const useHideRecoveryPasswordModal = () => useSlot('hideRecoveryPasswordModal');
export const useOpenUrlModal = () => useSlot('openUrlModal');
export const useLocalizedPopupDialog = () => useSlot('localizedPopupDialog');
export const useVessaCTAModal = () => useSlot('vessaCTAModal');
export const useLightBoxOptions = () => useSlot('lightBoxOptions');
export const useOutgoingLightBoxOptions = () => useSlot('outgoingLightBoxOptions');
export const useDebugMenuModal = () => useSlot('debugMenuModal');
export const useKeyboardShortcutsModal = () => useSlot('keyboardShortcutsModal');
export const useConversationSettingsModal = () => useSlot('conversationSettingsModal');
