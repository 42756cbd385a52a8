/*
 * Links the name of each dialog action to the slot that it fills. The dialog slice builds its
 * initial state and its reducers from this table, so an entry here creates both a slot that starts
 * as null and an action that sets it. The slice exports its actions by name, so a new one has to
 * be added there too.
 */
import type { ModalSlotId } from '../../shared/dialogs';

/** For each action that opens and closes a dialog: the dialog's slot. */
export const SLOT_OF_ACTION = {
  updateConfirmModal: 'confirmModal',
  updateInviteContactModal: 'inviteContactModal',
  updateAddModeratorsModal: 'addModeratorsModal',
  updateRemoveModeratorsModal: 'removeModeratorsModal',
  updateBanOrUnbanUserModal: 'banOrUnbanUserModal',
  updateBlockOrUnblockModal: 'blockOrUnblockModal',
  updateConversationDetailsModal: 'updateConversationDetailsModal',
  updateGroupMembersModal: 'groupMembersModal',
  updateUserProfileModal: 'userProfileModal',
  changeNickNameModal: 'nickNameModal',
  userSettingsModal: 'userSettingsModal',
  onionPathModal: 'onionPathModal',
  updateEnterPasswordModal: 'enterPasswordModal',
  updateDeleteAccountModal: 'deleteAccountModal',
  updateReactListModal: 'reactListModal',
  updateReactClearAllModal: 'reactClearAllModal',
  updateEditProfilePictureModal: 'editProfilePictureModal',
  updateHideRecoveryPasswordModal: 'hideRecoveryPasswordModal',
  updateOpenUrlModal: 'openUrlModal',
  updateLocalizedPopupDialog: 'localizedPopupDialog',
  updateVessaCTA: 'vessaCTAModal',
  updateLightBoxOptions: 'lightBoxOptions',
  updateOutgoingLightBoxOptions: 'outgoingLightBoxOptions',
  updateDebugMenuModal: 'debugMenuModal',
  updateKeyboardShortcutsMenuModal: 'keyboardShortcutsModal',
  updateConversationSettingsModal: 'conversationSettingsModal',
  updateForwardModal: 'forwardModal',
  updateCameraModal: 'cameraModal',
} as const satisfies Record<string, ModalSlotId>;

/**
 * The slice's reducer types are mapped over these names, which gives each action the options of
 * its own slot as payload.
 */
export type DialogActionName = keyof typeof SLOT_OF_ACTION;
