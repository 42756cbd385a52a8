/**
 * All actions on a conversation: when they are offered, what they do, and how they look. The context menu
 * draws them as entries, the settings dialog as rows.
 */
import type { ReactElement } from 'react';
import { PLURAL_COUNT_OTHER } from '../../localization/locale_tools';
import type { SimpleToken, TokenRecord } from '../../localization/tokens';
import {
  useDisappearingMessageSettingText,
  useIsPinned,
  useNotificationSetting,
} from '../../store/conversations/hooks';
import { LUCIDE_ICONS_UNICODE, type LucideUnicode } from '../../ui/icons/font_icons';
import type { VessaIconType } from '../../ui/icons/icon_table';
import { MailWithUnreadIcon } from '../../ui/icons/MailWithUnreadIcon';
import { useShowBlockUnblock } from './block';
import {
  useShowCopyCommunityUrlCb,
  useShowInviteContactToCommunity,
} from './communities/invitations';
import {
  useAddModeratorsCb,
  useBanUserCb,
  useRemoveModeratorsCb,
  useUnbanUserCb,
} from './communities/moderation';
import {
  useShowAttachments,
  useShowDisappearingMessagesCb,
  useShowNotificationsPageCb,
} from './conversation_settings';
import { useShowGroupMembersCb, useShowInviteContactToGroupCb } from './group_details';
import { useChangeNickname } from './nickname';
import { useHideNoteToSelfCb, useShowNoteToSelfCb } from './note_to_self';
import { useLocalisedNotificationOf } from './notifications';
import { useTogglePinConversationHandler } from './pin';
import { useMarkAllReadCb, useMarkUnreadCb } from './read_state';
import { useClearAllMessagesCb } from './remove/clear_messages';
import { useShowLeaveCommunityCb } from './remove/community';
import {
  useDeleteDestroyedOrKickedGroupCb,
  useDeleteLegacyGroupCb,
  useShowLeaveOrDeleteGroupCb,
} from './remove/group';
import {
  useShowDeletePrivateContactCb,
  useShowDeletePrivateConversationCb,
} from './remove/private_chat';
import { useAcceptMessageRequest, useDeclineMessageRequest } from './requests';
import { useShowCopyAccountIdCb, useShowUserDetailsCbFromConversation } from './user_details';

/**
 * Has to stand above `ACTIONS`, which reads it while the module loads. A `const` further down
 * would not be initialised yet, and the import would throw.
 */
const icons = LUCIDE_ICONS_UNICODE;

/**
 * What a user sees of an action. `ACTIONS` holds a complete fixed look for each action, and
 * `useLook` returns only the parts that the conversation's state replaces.
 */
interface Look {
  /**
   * A record and not just a token, because some texts need arguments: `addAdmins` passes a `count`
   * along with its token.
   */
  text: TokenRecord;
  /** The text in the context menu, if it differs from the text in the settings dialog. */
  menuToken?: SimpleToken;
  /** The current setting, shown below the text in the settings dialog. */
  subText?: TokenRecord;
  /**
   * A glyph of the icon font (`icons.PIN`), a name from the icon table (`'removeUser'`), or an
   * element that is ready to draw, as `markUnread` has.
   */
  icon: LucideUnicode | VessaIconType | ReactElement;
  /** Makes the menu entry red. The dialog colours a whole group of rows instead. */
  isDanger?: boolean;
}

/**
 * `useAction` and `useLook` are React hooks, so whoever calls them has to call the same ones in
 * the same order on each render. Both get nothing but the conversation's id; an action that needs
 * more, such as `asAdmin`, wraps its hook in an arrow function.
 */
interface ConversationAction extends Look {
  /** Returns what a click does, or null if the action isn't offered for this conversation. */
  useAction: (conversationId: string) => (() => unknown) | null;
  /** Returns texts and icons that depend on the conversation's state, such as "Unpin" instead of "Pin". */
  useLook?: (conversationId: string) => Partial<Look>;
  menuTestId?: string;
  rowTestId?: string;
  /**
   * For the line that shows `subText`, so it makes sense only for an action whose look sets one.
   */
  subTextTestId?: string;
}

/**
 * `satisfies` checks each entry against `ConversationAction` but keeps the literal keys, from
 * which `ConversationActionName` is derived. A type annotation would widen the keys to `string`,
 * and misspelled names would go unnoticed. The look hooks can be named here before their
 * definitions because function declarations are hoisted. The order of the entries has no effect on
 * the context menu, which keeps its own lists of names.
 */
const ACTIONS = {
  pin: {
    useAction: useTogglePinConversationHandler,
    useLook: usePinLook,
    text: { token: 'pinConversation' },
    menuToken: 'pin',
    icon: icons.PIN,
    menuTestId: 'pin-conversation-menu-item',
    rowTestId: 'pin-conversation-menu-option',
  },
  notifications: {
    useAction: useShowNotificationsPageCb,
    useLook: useNotificationLook,
    text: { token: 'vessaNotifications' },
    icon: icons.VOLUME_2,
    rowTestId: 'notifications-menu-option',
    subTextTestId: 'notifications-details-menu-option',
  },
  markRead: {
    useAction: useMarkAllReadCb,
    text: { token: 'messageMarkRead' },
    icon: icons.MAIL_OPEN,
  },
  markUnread: {
    useAction: useMarkUnreadCb,
    text: { token: 'messageMarkUnread' },
    icon: <MailWithUnreadIcon iconSize="medium" style={{ display: 'flex' }} />,
  },
  showAttachments: {
    useAction: useShowAttachments,
    text: { token: 'attachments' },
    icon: icons.FILE,
    rowTestId: 'attachments-menu-option',
  },
  /** Hidden from group admins, who see `disappearingMessagesAsAdmin` instead. */
  disappearingMessages: {
    // The hook returns null if `(isGroupV2 && weAreAdmin) !== asAdmin`. In a private chat the left
    // side is false, which equals `asAdmin` here, so this row can be offered and the admin row
    // can't.
    useAction: id => useShowDisappearingMessagesCb(id, { asAdmin: false }),
    useLook: useDisappearingMessagesLook,
    text: { token: 'disappearingMessages' },
    icon: icons.TIMER,
    rowTestId: 'disappearing-messages-menu-option',
  },
  disappearingMessagesAsAdmin: {
    // For an admin of a V2 group the left side of that comparison is true, so this row can be
    // offered and the one above can't. At most one of the two is ever there, which is why they can
    // share their text, icon and test id.
    useAction: id => useShowDisappearingMessagesCb(id, { asAdmin: true }),
    useLook: useDisappearingMessagesLook,
    text: { token: 'disappearingMessages' },
    icon: icons.TIMER,
    rowTestId: 'disappearing-messages-menu-option',
  },

  // Actions for message requests
  acceptRequest: {
    useAction: useAcceptMessageRequest,
    text: { token: 'accept' },
    icon: icons.USER_ROUND_CHECK,
    menuTestId: 'accept-menu-item',
  },
  declineRequest: {
    useAction: id => useDeclineMessageRequest(id, { alsoBlock: false }),
    text: { token: 'delete' },
    icon: icons.TRASH2,
    isDanger: true,
    menuTestId: 'delete-menu-item',
  },
  declineRequestAndBlock: {
    // Shares its text and icon with `blockOrUnblock`, but answers a message request, so it needs
    // an action and a test id of its own.
    useAction: id => useDeclineMessageRequest(id, { alsoBlock: true }),
    text: { token: 'block' },
    icon: icons.USER_ROUND_X,
    isDanger: true,
    menuTestId: 'block-menu-item',
  },

  // Actions for chats with one person
  copyAccountId: {
    useAction: useShowCopyAccountIdCb,
    text: { token: 'accountIDCopy' },
    icon: icons.COPY,
    rowTestId: 'copy-account-id-menu-option',
  },
  changeNickname: {
    useAction: useChangeNickname,
    text: { token: 'nicknameSet' },
    icon: icons.USER_ROUND_PEN,
  },
  showUserDetails: {
    useAction: useShowUserDetailsCbFromConversation,
    text: { token: 'contactUserDetails' },
    icon: icons.INFO,
  },
  blockOrUnblock: {
    // The hook returns one offer that holds the callback, the token and the icon, or nothing. `??
    // null` turns a missing offer into the null that means "not offered". `useBlockLook` takes the
    // text and icon from the same hook, so the label fits what the click does.
    useAction: id => useShowBlockUnblock(id)?.cb ?? null,
    useLook: useBlockLook,
    text: { token: 'block' },
    icon: icons.USER_ROUND_X,
    rowTestId: 'block-user-menu-option',
  },
  deletePrivateConversation: {
    useAction: useShowDeletePrivateConversationCb,
    text: { token: 'conversationsDelete' },
    icon: icons.TRASH2,
    isDanger: true,
    rowTestId: 'delete-conversation-menu-option',
  },
  deleteContact: {
    useAction: useShowDeletePrivateContactCb,
    text: { token: 'contactDelete' },
    icon: 'removeUser',
    isDanger: true,
    rowTestId: 'delete-contact-menu-option',
  },

  // Actions for Note to Self, the chat with our own account
  showNoteToSelf: {
    useAction: useShowNoteToSelfCb,
    text: { token: 'showNoteToSelf' },
    icon: icons.EYE,
    rowTestId: 'show-nts-menu-option',
  },
  hideNoteToSelf: {
    useAction: useHideNoteToSelfCb,
    text: { token: 'noteToSelfHide' },
    icon: icons.EYE_OFF,
    rowTestId: 'hide-nts-menu-option',
  },

  // Actions for groups
  showGroupMembers: {
    // This action and `manageGroupMembers` use the same hook and the same icon. The flag tells the
    // hook which of the two is asking.
    useAction: id => useShowGroupMembersCb(id, { asAdmin: false }),
    text: { token: 'groupMembers' },
    icon: icons.USER_ROUND,
    rowTestId: 'group-members-menu-option',
  },
  manageGroupMembers: {
    useAction: id => useShowGroupMembersCb(id, { asAdmin: true }),
    text: { token: 'manageMembers' },
    icon: icons.USER_ROUND,
    rowTestId: 'manage-members-menu-option',
  },
  inviteToGroup: {
    useAction: useShowInviteContactToGroupCb,
    text: { token: 'membersInvite' },
    icon: icons.USER_ROUND_PLUS,
    rowTestId: 'invite-contacts-menu-option',
  },
  leaveGroup: {
    // Leaving and deleting for everybody go through one hook; the word passed here selects which
    // of them the click starts.
    useAction: id => useShowLeaveOrDeleteGroupCb(id, 'leave'),
    text: { token: 'groupLeave' },
    icon: icons.LOG_OUT,
    isDanger: true,
    rowTestId: 'leave-group-button',
  },
  deleteGroupForEverybody: {
    useAction: id => useShowLeaveOrDeleteGroupCb(id, 'delete'),
    text: { token: 'groupDelete' },
    icon: icons.TRASH2,
    isDanger: true,
    rowTestId: 'leave-group-button',
  },
  deleteDestroyedOrKickedGroup: {
    useAction: useDeleteDestroyedOrKickedGroupCb,
    text: { token: 'groupDelete' },
    icon: icons.TRASH2,
    isDanger: true,
    rowTestId: 'delete-conversation-menu-option',
  },
  deleteLegacyGroup: {
    useAction: useDeleteLegacyGroupCb,
    text: { token: 'groupDelete' },
    icon: icons.TRASH2,
    isDanger: true,
  },

  // Actions for communities
  copyCommunityUrl: {
    useAction: useShowCopyCommunityUrlCb,
    text: { token: 'communityUrlCopy' },
    icon: icons.COPY,
    rowTestId: 'copy-community-url-menu-option',
  },
  inviteToCommunity: {
    useAction: useShowInviteContactToCommunity,
    text: { token: 'membersInvite' },
    icon: icons.USER_ROUND_PLUS,
    rowTestId: 'invite-contacts-menu-option',
  },
  banUser: {
    useAction: id => useBanUserCb(id),
    text: { token: 'banUser' },
    icon: icons.USER_ROUND_X,
    isDanger: true,
    rowTestId: 'ban-user-menu-option',
  },
  unbanUser: {
    useAction: id => useUnbanUserCb(id),
    text: { token: 'banUnbanUser' },
    icon: icons.USER_ROUND_CHECK,
    isDanger: true,
    rowTestId: 'unban-user-menu-option',
  },
  addAdmins: {
    useAction: useAddModeratorsCb,
    text: { token: 'addAdmin', count: PLURAL_COUNT_OTHER },
    icon: 'addModerator',
    rowTestId: 'add-admins-menu-option',
  },
  removeAdmins: {
    useAction: useRemoveModeratorsCb,
    text: { token: 'adminRemove' },
    icon: 'deleteModerator',
    rowTestId: 'remove-admins-menu-option',
  },
  leaveCommunity: {
    useAction: useShowLeaveCommunityCb,
    text: { token: 'communityLeave' },
    icon: icons.LOG_OUT,
    isDanger: true,
    rowTestId: 'leave-community-menu-option',
  },

  clearMessages: {
    useAction: useClearAllMessagesCb,
    text: { token: 'clearMessages' },
    icon: 'messageTrash',
    isDanger: true,
    rowTestId: 'clear-all-messages-menu-option',
  },
} satisfies Record<string, ConversationAction>;

/**
 * Follows the keys of `ACTIONS`: renaming or removing an action there makes the compiler point out
 * each list that still uses the old name.
 */
export type ConversationActionName = keyof typeof ACTIONS;

/**
 * Returns the text and the icon of the action, and the function `run` for a click. `run` is null if the
 * action isn't offered.
 */
export function useConversationAction(name: ConversationActionName, conversationId: string) {
  // The annotation widens the entry to the common interface; without it, optional fields such as
  // `useLook` would be missing from some members of the union. Which hooks run depends on `name`,
  // so a component has to keep the same `name` for as long as it is mounted.
  const { useAction, useLook = useFixedLook, ...action }: ConversationAction = ACTIONS[name];
  // Both hooks run even if the action turns out not to be offered. Returning early when `run` is
  // null would change the number of hooks between renders.
  const run = useAction(conversationId);
  // Later spreads win, so the state's look replaces the fixed one field by field. For a pinned
  // conversation, `text` changes from `pinConversation` to `pinUnpinConversation`, while the test
  // ids stay as they are. `run` comes last so that nothing can replace it.
  return { ...action, ...useLook(conversationId), run };
}

/**
 * Stands in for a missing `useLook`, so that the caller needs no condition around a hook call. It
 * overrides nothing. Being a `const` below its user is fine, as it is read only when a component
 * renders.
 */
const useFixedLook = () => ({});

/**
 * Has to replace `menuToken` as well as `text`: the context menu prefers `menuToken`, so with a
 * new `text` alone it would still say `pin` for a pinned conversation.
 */
function usePinLook(conversationId: string): Partial<Look> {
  // An empty object leaves the fixed look, which is that of a conversation that isn't pinned.
  if (!useIsPinned(conversationId)) return {};
  return {
    text: { token: 'pinUnpinConversation' },
    menuToken: 'pinUnpin',
    icon: icons.PIN_OFF,
  };
}

/**
 * The keys are the values of the notification setting, so a new value needs an icon here. The
 * submenu of the context menu has its own table, with another icon for `mentions_only`.
 */
const NOTIFICATION_ICONS = {
  all: icons.VOLUME_2,
  disabled: icons.VOLUME_OFF,
  mentions_only: icons.AT_SIGN,
};

/**
 * Shows the current setting twice: as the line below the text and through the icon. With the
 * setting `disabled`, for example, `VOLUME_OFF` replaces the fixed `VOLUME_2`.
 */
function useNotificationLook(conversationId: string): Partial<Look> {
  const setting = useNotificationSetting(conversationId);
  // `'state'` asks for the text that describes a setting, whereas the submenu of the context menu
  // asks for `'action'`, the text of a choice.
  const token = useLocalisedNotificationOf(setting, 'state');
  return { subText: { token }, icon: NOTIFICATION_ICONS[setting] };
}

/**
 * Adds only the line below the text, for both the admin row and the ordinary one.
 */
function useDisappearingMessagesLook(conversationId: string): Partial<Look> {
  return { subText: useDisappearingMessageSettingText(conversationId) };
}

function useBlockLook(conversationId: string): Partial<Look> {
  const offer = useShowBlockUnblock(conversationId);
  // Without an offer `useAction` returns null too, so the fixed look that remains isn't used by
  // the menu.
  if (!offer) return {};
  // Only blocking is red. For any other token `isDanger` is false, so the entry that takes a block
  // back looks harmless.
  return { text: { token: offer.token }, icon: offer.icon, isDanger: offer.token === 'block' };
}
