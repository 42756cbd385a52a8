/** Every dialog of the window, loaded when nothing else is to do, or when it is first opened. A new one is one line of `DIALOGS`. */
import type { DialogOptions, ModalSlotId } from '../../shared/dialogs';
import { type LaterComponent, loadLater } from '../../ui/loading/load_later';

/** The settings are a part of the page. */
type DrawnSlot = Exclude<ModalSlotId, 'userSettingsModal'>;

type Dialogs = {
  [Slot in DrawnSlot]: LaterComponent<DialogOptions[Slot]>;
};

export const DIALOGS: Dialogs = {
  addModeratorsModal: loadLater(() => import('../dialogs/moderation/AddModeratorsDialog')),
  banOrUnbanUserModal: loadLater(() => import('../dialogs/moderation/BanOrUnBanUserDialog')),
  blockOrUnblockModal: loadLater(() => import('../dialogs/block/BlockOrUnblockDialog')),
  cameraModal: loadLater(() => import('../conversation/composer/attach/CameraCapture')),
  confirmModal: loadLater(() => import('../dialogs/confirm/VessaConfirm')),
  conversationSettingsModal: loadLater(
    () => import('../dialogs/conversation_settings/ConversationSettingsDialog'),
  ),
  editProfilePictureModal: loadLater(() => import('../dialogs/picture/EditProfilePictureModal')),
  groupMembersModal: loadLater(() => import('../dialogs/group_members/UpdateGroupMembersDialog')),
  inviteContactModal: loadLater(() => import('../dialogs/invite/InviteContactsDialog')),
  forwardModal: loadLater(() => import('../conversation/forward/ForwardHost')),
  debugMenuModal: loadLater(() => import('../debug/DebugMenuModal')),
  deleteAccountModal: loadLater(() => import('../settings/clear_data/DeleteAccountModal')),
  enterPasswordModal: loadLater(() => import('../settings/password/EnterPasswordModal')),
  hideRecoveryPasswordModal: loadLater(
    () => import('../settings/recovery_password/HideRecoveryPasswordDialog'),
  ),
  keyboardShortcutsModal: loadLater(
    () => import('../dialogs/keyboard_shortcuts/KeyboardShortcutsModal'),
  ),
  lightBoxOptions: loadLater(() => import('../conversation/media/lightbox/LightboxGallery')),
  localizedPopupDialog: loadLater(() => import('../dialogs/popup/LocalizedPopupDialog')),
  nickNameModal: loadLater(() => import('../dialogs/nickname/VessaNicknameDialog')),
  onionPathModal: loadLater(() => import('../settings/onion_path/OnionPathModal')),
  openUrlModal: loadLater(() => import('../dialogs/open_link/OpenUrlModal')),
  removeModeratorsModal: loadLater(() => import('../dialogs/moderation/RemoveModeratorsDialog')),
  updateConversationDetailsModal: loadLater(
    () => import('../dialogs/details/UpdateConversationDetailsDialog'),
  ),
  userProfileModal: loadLater(() => import('../dialogs/user_card/UserProfileModal')),
  outgoingLightBoxOptions: loadLater(
    () => import('../conversation/media/lightbox/OutgoingLightBox'),
  ),
  reactClearAllModal: loadLater(() => import('../conversation/reactions/ReactClearAllModal')),
  reactListModal: loadLater(() => import('../conversation/reactions/ReactListModal')),
  vessaCTAModal: loadLater(() => import('../dialogs/call_to_action/VessaCTA')),
};

/** One after the other, so that the window answers in between. */
export async function loadDialogs(): Promise<void> {
  for (const dialog of Object.values(DIALOGS)) {
    await new Promise(resolve => requestIdleCallback(resolve));
    // one that cannot be loaded now is loaded when it is opened
    await dialog.load().catch(() => {});
  }
}

/** Those further down lie above the others, in whatever order they were opened. */
export const DRAWING_ORDER: DrawnSlot[] = [
  'userProfileModal',
  'conversationSettingsModal',
  'onionPathModal',
  'reactListModal',
  'debugMenuModal',
  'banOrUnbanUserModal',
  'blockOrUnblockModal',
  'inviteContactModal',
  'addModeratorsModal',
  'removeModeratorsModal',
  'groupMembersModal',
  'updateConversationDetailsModal',
  'nickNameModal',
  'enterPasswordModal',
  'deleteAccountModal',
  'reactClearAllModal',
  'editProfilePictureModal',
  'hideRecoveryPasswordModal',
  'localizedPopupDialog',
  'lightBoxOptions',
  'outgoingLightBoxOptions',
  'forwardModal',
  'cameraModal',
  'openUrlModal',
  'vessaCTAModal',
  'keyboardShortcutsModal',
  'confirmModal',
];
