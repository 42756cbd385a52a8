/**
 * The options of each dialog. The store has a slot for each name, and the window draws the dialogs whose slot
 * is filled. Layers below the store open dialogs with the event `dialogToOpen`.
 */
import type { TokenRecord } from '../localization/tokens';
import type { PropsForAttachment } from './attachment_records';

/** Each value is part of a theme variable: "--" + value + "-color". */
export enum VessaButtonColor {
  TextPrimary = 'text-primary',
  Tertiary = 'background-tertiary',
  Primary = 'primary',
  PrimaryDark = 'renderer-span-primary',
  Danger = 'danger',
  Disabled = 'disabled',
  None = 'transparent',
}

export enum VessaButtonType {
  Outline = 'outline',
  Simple = 'simple',
  Solid = 'solid',
}

export interface RadioOption {
  value: string;
  label: string;
  disabled?: boolean;
  inputDataTestId?: string;
  labelDataTestId?: string;
}

export interface ConfirmModalState {
  okText: TokenRecord;
  /** Shown in the header. If it is left out, the dialog has no header. */
  title?: TokenRecord;
  showExitIcon?: boolean;
  i18nMessage?: TokenRecord;
  /** The beginning of the text to which the question refers. */
  quote?: string;
  warningMessage?: TokenRecord;
  radioOptions?: { items: RadioOption[]; defaultSelectedValue?: string };
  cancelText?: TokenRecord;
  okTheme?: VessaButtonColor;
  closeTheme?: VessaButtonColor;
  /** Called with the chosen radio option. The dialog stays open until the returned promise has settled. */
  onClickOk?: (chosenValue?: string) => unknown;
  onClickCancel?: () => unknown;
  /**
   * Called when the user closes the dialog without confirming. If it is left out, only the buttons close the
   * dialog.
   */
  onClickClose?: () => unknown;
  hideCancel?: boolean;
  /** The dialog closes if this conversation is deleted. */
  conversationId?: string;
  /** If true, the chat list shows after the confirmation that the conversation is being left. */
  marksAsLoading?: boolean;
}

/** Where the account is deleted. */
export type DeletionMode = 'device_only' | 'device_and_network';

export type UserSettingsPage =
  | 'default'
  | 'privacy'
  | 'password'
  | 'notifications'
  | 'conversations'
  | 'blocked-contacts'
  | 'appearance'
  | 'preferences'
  | 'help'
  | 'recovery-password'
  | 'network';

export type PasswordAction = 'set' | 'change' | 'remove';

export interface UserSettingsPageState {
  userSettingsPage: UserSettingsPage;
  /** Only for the page 'password'. */
  passwordAction?: PasswordAction;
}

export type ConversationSettingsModalPage = 'default' | 'notifications' | 'disappearing_message';

export interface ConversationSettingsModalState {
  conversationId: string;
  settingsModalPage: ConversationSettingsModalPage;
  /** The page was opened directly, so it has no back button. */
  standalonePage?: boolean;
}

/** The dialogs that ask for a donation. Never change the values, because they are stored. */
export enum CTAVariant {
  DONATE_GENERIC = 100,
  DONATE_APPEAL = 101,
}

export interface LightboxMediaItem {
  objectURL?: string;
  /** The URL of the thumbnail in the gallery. */
  thumbnailObjectUrl?: string;
  contentType: string;
  attachment: PropsForAttachment;
  messageTimestamp: number;
  messageSender: string;
  messageId: string;
  index?: number;
}

export interface PopupButton {
  label: TokenRecord;
  buttonType?: VessaButtonType;
  onClick: () => unknown;
  closeAfterClick?: boolean;
  dataTestId?: string;
}

interface OfConversation {
  conversationId: string;
}

interface OfReaction {
  /** the emoji */
  reaction: string;
  messageId: string;
}

type Nothing = Record<string, never>;

export interface DialogOptions {
  confirmModal: ConfirmModalState;
  inviteContactModal: OfConversation;
  addModeratorsModal: OfConversation;
  removeModeratorsModal: OfConversation;
  /** without `pubkey`, the dialog asks for it */
  banOrUnbanUserModal: OfConversation & { banType: 'ban' | 'unban'; pubkey?: string };
  blockOrUnblockModal: {
    action: 'block' | 'unblock';
    pubkeys: string[];
    onConfirmed?: () => unknown;
  };
  updateConversationDetailsModal: OfConversation;
  groupMembersModal: OfConversation;
  /**
   * If `conversationId` is a blinded id, `realVessaId` is the account id of the same person, or null if it is
   * unknown.
   */
  userProfileModal: OfConversation & { realVessaId: string | null };
  nickNameModal: OfConversation;
  userSettingsModal: UserSettingsPageState;
  onionPathModal: Nothing;
  enterPasswordModal: {
    setPasswordValid: (isValid: boolean) => void;
    onClickClose: () => unknown;
  };
  /** With `resumed`, goes on with a deletion that the user has confirmed before the application ended. */
  deleteAccountModal: { resumed?: DeletionMode };
  reactListModal: OfReaction;
  reactClearAllModal: OfReaction;
  editProfilePictureModal: OfConversation;
  hideRecoveryPasswordModal: { state: 'firstWarning' | 'secondWarning' };
  openUrlModal: { urlToOpen: string };
  localizedPopupDialog: {
    title: TokenRecord;
    description: TokenRecord;
    overrideButtons?: PopupButton[];
  };
  vessaCTAModal: { variant: CTAVariant };
  /** Shows pictures and videos at full size. Their conversation may differ from the open one. */
  lightBoxOptions: OfConversation & {
    media: LightboxMediaItem[];
    attachment: PropsForAttachment;
    /** The index of `attachment` in `media`. The store sets it when the dialog opens. */
    selectedIndex?: number;
  };
  outgoingLightBoxOptions: {
    attachment: PropsForAttachment;
    url: string;
    onClose?: () => void;
  };
  debugMenuModal: Nothing;
  keyboardShortcutsModal: Nothing;
  conversationSettingsModal: ConversationSettingsModalState;
  /** forwards a message */
  forwardModal: { messageId: string };
  /** takes a photo for the open conversation */
  cameraModal: { onCapture: (photo: File) => void; onClose?: () => void };
}

export type ModalSlotId = keyof DialogOptions;

export type DialogToOpen = {
  [Name in ModalSlotId]: { name: Name; options: DialogOptions[Name] };
}[ModalSlotId];
