/** The dialogs of the window. Each is loaded when the page is idle, or when it is first opened. */
import type { DialogOptions, ModalSlotId } from '../../shared/dialogs';
import { type LaterComponent, loadLater } from '../../ui/loading/load_later';

type Dialogs = {
  // The settings are missing here, because they are drawn in the page instead of a dialog.
  [Slot in Exclude<ModalSlotId, 'userSettingsModal'>]: LaterComponent<DialogOptions[Slot]>;
};

/** In drawing order: a dialog covers those above it in this list, even if they were opened later. */
export const DIALOGS: Dialogs = {
  userProfileModal: loadLater(() => import('../dialogs/user_card/UserProfileModal')),
  conversationSettingsModal: loadLater(
    () => import('../dialogs/conversation_settings/ConversationSettingsDialog'),
  ),
  onionPathModal: loadLater(() => import('../settings/onion_path/OnionPathModal')),
  reactListModal: loadLater(() => import('../conversation/reactions/ReactListModal')),
  debugMenuModal: loadLater(() => import('../debug/DebugMenuModal')),
  banOrUnbanUserModal: loadLater(() => import('../dialogs/moderation/BanOrUnBanUserDialog')),
  blockOrUnblockModal: loadLater(() => import('../dialogs/block/BlockOrUnblockDialog')),
  inviteContactModal: loadLater(() => import('../dialogs/invite/InviteContactsDialog')),
  addModeratorsModal: loadLater(() => import('../dialogs/moderation/AddModeratorsDialog')),
  removeModeratorsModal: loadLater(() => import('../dialogs/moderation/RemoveModeratorsDialog')),
  groupMembersModal: loadLater(() => import('../dialogs/group_members/UpdateGroupMembersDialog')),
  updateConversationDetailsModal: loadLater(
    () => import('../dialogs/details/UpdateConversationDetailsDialog'),
  ),
  nickNameModal: loadLater(() => import('../dialogs/nickname/VessaNicknameDialog')),
  enterPasswordModal: loadLater(() => import('../settings/password/EnterPasswordModal')),
  deleteAccountModal: loadLater(() => import('../settings/clear_data/DeleteAccountModal')),
  reactClearAllModal: loadLater(() => import('../conversation/reactions/ReactClearAllModal')),
  editProfilePictureModal: loadLater(() => import('../dialogs/picture/EditProfilePictureModal')),
  hideRecoveryPasswordModal: loadLater(
    () => import('../settings/recovery_password/HideRecoveryPasswordDialog'),
  ),
  localizedPopupDialog: loadLater(() => import('../dialogs/popup/LocalizedPopupDialog')),
  lightBoxOptions: loadLater(() => import('../conversation/media/lightbox/LightboxGallery')),
  outgoingLightBoxOptions: loadLater(
    () => import('../conversation/media/lightbox/OutgoingLightBox'),
  ),
  forwardModal: loadLater(() => import('../conversation/forward/ForwardHost')),
  cameraModal: loadLater(() => import('../conversation/composer/attach/CameraCapture')),
  openUrlModal: loadLater(() => import('../dialogs/open_link/OpenUrlModal')),
  vessaCTAModal: loadLater(() => import('../dialogs/call_to_action/VessaCTA')),
  keyboardShortcutsModal: loadLater(
    () => import('../dialogs/keyboard_shortcuts/KeyboardShortcutsModal'),
  ),
  confirmModal: loadLater(() => import('../dialogs/confirm/VessaConfirm')),
};

/** Loads the code of all dialogs in advance. Loads one at a time, whenever the window is idle. */
export async function loadDialogs(): Promise<void> {
  for (const dialog of Object.values(DIALOGS)) {
    await new Promise(resolve => requestIdleCallback(resolve));
    // Ignore errors: the dialog is loaded again when it is opened.
    await dialog.load().catch(() => {});
  }
}

export type DrawnSlot = keyof Dialogs;
export const DRAWN_SLOTS = Object.keys(DIALOGS) as DrawnSlot[];
