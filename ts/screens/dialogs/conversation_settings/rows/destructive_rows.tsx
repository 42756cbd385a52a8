/*
 * Builds the rows drawn in the danger colour, for blocking, hiding, clearing, deleting and
 * leaving. Each one hands the callback from its hook to ActionRow with isDestructive set, and a
 * missing callback means no row. The components themselves change nothing: a click just runs what
 * the hook supplied.
 */
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { PanelIconVessaLegacyIcon } from '../../../../ui/panel_rows/PanelIconButton';
import { useShowBlockUnblock } from '../../../actions/block';
import { useHideNoteToSelfCb } from '../../../actions/note_to_self';
import { useClearAllMessagesCb } from '../../../actions/remove/clear_messages';
import { useShowLeaveCommunityCb } from '../../../actions/remove/community';
import {
  useDeleteDestroyedOrKickedGroupCb,
  useShowLeaveOrDeleteGroupCb,
} from '../../../actions/remove/group';
import {
  useShowDeletePrivateContactCb,
  useShowDeletePrivateConversationCb,
} from '../../../actions/remove/private_chat';
import { ActionRow, type OfConversation } from './ActionRow';

const { EYE_OFF, LOG_OUT, TRASH2, USER_ROUND_X } = LUCIDE_ICONS_UNICODE;
/**
 * Same value that ActionRow uses for isDestructive. It is repeated for the legacy icons, since
 * ActionRow passes a ready element on without colouring it.
 */
const iconColor = 'var(--danger-color)';

export function BlockUnblockButton({ conversationId }: OfConversation) {
  // The hook returns callback, token and icon together, so the label matches what the click does.
  // When it returns nothing, the fallbacks 'block' and USER_ROUND_X merely fill the required
  // props: onClick is undefined then, and ActionRow draws no row.
  const action = useShowBlockUnblock(conversationId);
  return (
    <ActionRow
      onClick={action?.cb}
      text={{ token: action?.token ?? 'block' }}
      icon={action?.icon ?? USER_ROUND_X}
      isDestructive
      dataTestId="block-user-menu-option"
    />
  );
}

export function HideNoteToSelfButton(convo: OfConversation) {
  return (
    <ActionRow
      onClick={useHideNoteToSelfCb(convo)}
      text={{ token: 'noteToSelfHide' }}
      icon={EYE_OFF}
      isDestructive
      dataTestId="hide-nts-menu-option"
    />
  );
}

export function ClearAllMessagesButton(convo: OfConversation) {
  // The icon is a ready element, so it carries `iconColor` itself; isDestructive colours the row
  // but not this icon.
  return (
    <ActionRow
      onClick={useClearAllMessagesCb(convo)}
      text={{ token: 'clearMessages' }}
      icon={<PanelIconVessaLegacyIcon iconType="messageTrash" iconColor={iconColor} />}
      isDestructive
      dataTestId="clear-all-messages-menu-option"
    />
  );
}

export function DeletePrivateConversationButton(convo: OfConversation) {
  // Deleting the conversation and deleting the contact are separate rows with separate hooks. Both
  // show at once if both hooks return a callback.
  return (
    <ActionRow
      onClick={useShowDeletePrivateConversationCb(convo)}
      text={{ token: 'conversationsDelete' }}
      icon={TRASH2}
      isDestructive
      dataTestId="delete-conversation-menu-option"
    />
  );
}

export function DeletePrivateContactButton(convo: OfConversation) {
  return (
    <ActionRow
      onClick={useShowDeletePrivateContactCb(convo)}
      text={{ token: 'contactDelete' }}
      icon={<PanelIconVessaLegacyIcon iconType="removeUser" iconColor={iconColor} />}
      isDestructive
      dataTestId="delete-contact-menu-option"
    />
  );
}

export function LeaveGroupPanelButton({ conversationId }: OfConversation) {
  // Shares its hook with DeleteGroupPanelButton, and the first argument tells the two apart. A
  // change to that hook therefore affects both rows.
  return (
    <ActionRow
      onClick={useShowLeaveOrDeleteGroupCb('leave', conversationId)}
      text={{ token: 'groupLeave' }}
      icon={LOG_OUT}
      isDestructive
      dataTestId="leave-group-button"
    />
  );
}

/** For everybody. */
export function DeleteGroupPanelButton({ conversationId }: OfConversation) {
  // The 'delete' mode must match the label and icon below: with 'leave' the row would promise one
  // thing and start another.
  return (
    <ActionRow
      onClick={useShowLeaveOrDeleteGroupCb('delete', conversationId)}
      text={{ token: 'groupDelete' }}
      icon={TRASH2}
      isDestructive
      dataTestId="leave-group-button"
    />
  );
}

/** What is left of it here. */
export function DeleteDestroyedOrKickedGroupButton({ conversationId }: OfConversation) {
  // Label and icon equal those of DeleteGroupPanelButton, but the callback comes from a different
  // hook, so the two rows can't be swapped for each other.
  return (
    <ActionRow
      onClick={useDeleteDestroyedOrKickedGroupCb(conversationId)}
      text={{ token: 'groupDelete' }}
      icon={TRASH2}
      isDestructive
      dataTestId="delete-conversation-menu-option"
    />
  );
}

export function LeaveCommunityPanelButton({ conversationId }: OfConversation) {
  // Communities have their own hook for leaving, which takes no mode, unlike the one for groups.
  return (
    <ActionRow
      onClick={useShowLeaveCommunityCb(conversationId)}
      text={{ token: 'communityLeave' }}
      icon={LOG_OUT}
      isDestructive
      dataTestId="leave-community-menu-option"
    />
  );
}
