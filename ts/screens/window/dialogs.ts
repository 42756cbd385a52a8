/** Every dialog of the window, loaded when it is first opened. A new one is one line of `DIALOGS`. */
import { type ComponentType, type LazyExoticComponent, lazy } from 'react';
import type { DialogOptions, ModalSlotId } from '../../shared/dialogs';

/** The settings are a part of the page. */
type DrawnSlot = Exclude<ModalSlotId, 'userSettingsModal'>;

type Dialogs = {
  [Slot in DrawnSlot]: LazyExoticComponent<ComponentType<DialogOptions[Slot]>>;
};

export const DIALOGS: Dialogs = {
  addModeratorsModal: lazy(() => import('../dialogs/moderation/AddModeratorsDialog')),
  banOrUnbanUserModal: lazy(() => import('../dialogs/moderation/BanOrUnBanUserDialog')),
  blockOrUnblockModal: lazy(() => import('../dialogs/block/BlockOrUnblockDialog')),
  cameraModal: lazy(() => import('../conversation/composer/attach/CameraCapture')),
  confirmModal: lazy(() => import('../dialogs/confirm/VessaConfirm')),
  conversationSettingsModal: lazy(
    () => import('../dialogs/conversation_settings/ConversationSettingsDialog'),
  ),
  editProfilePictureModal: lazy(() => import('../dialogs/picture/EditProfilePictureModal')),
  groupMembersModal: lazy(() => import('../dialogs/group_members/UpdateGroupMembersDialog')),
  inviteContactModal: lazy(() => import('../dialogs/invite/InviteContactsDialog')),
  forwardModal: lazy(() => import('../conversation/forward/ForwardHost')),
  debugMenuModal: lazy(() => import('../debug/DebugMenuModal')),
  deleteAccountModal: lazy(() => import('../settings/clear_data/DeleteAccountModal')),
  enterPasswordModal: lazy(() => import('../settings/password/EnterPasswordModal')),
  hideRecoveryPasswordModal: lazy(
    () => import('../settings/recovery_password/HideRecoveryPasswordDialog'),
  ),
  keyboardShortcutsModal: lazy(
    () => import('../dialogs/keyboard_shortcuts/KeyboardShortcutsModal'),
  ),
  lightBoxOptions: lazy(() => import('../conversation/media/lightbox/LightboxGallery')),
  localizedPopupDialog: lazy(() => import('../dialogs/popup/LocalizedPopupDialog')),
  nickNameModal: lazy(() => import('../dialogs/nickname/VessaNicknameDialog')),
  onionPathModal: lazy(() => import('../settings/onion_path/OnionPathModal')),
  openUrlModal: lazy(() => import('../dialogs/open_link/OpenUrlModal')),
  removeModeratorsModal: lazy(() => import('../dialogs/moderation/RemoveModeratorsDialog')),
  updateConversationDetailsModal: lazy(
    () => import('../dialogs/details/UpdateConversationDetailsDialog'),
  ),
  userProfileModal: lazy(() => import('../dialogs/user_card/UserProfileModal')),
  outgoingLightBoxOptions: lazy(() => import('../conversation/media/lightbox/OutgoingLightBox')),
  reactClearAllModal: lazy(() => import('../conversation/reactions/ReactClearAllModal')),
  reactListModal: lazy(() => import('../conversation/reactions/ReactListModal')),
  vessaCTAModal: lazy(() => import('../dialogs/call_to_action/VessaCTA')),
};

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
