/**
 * Rows of groups. Two of them stand both among those for everybody and among those for admins: with
 * `asAdmin` they show for admins only, without it for all others.
 */
import { useIsGroupV2, useWeAreAdmin } from '../../../../store/conversations/group_hooks';
import {
  useDisappearingMessageSettingText,
  useIsClosedGroup,
  useIsPublic,
} from '../../../../store/conversations/hooks';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { useShowConversationSettingsFor } from '../../../actions/conversation_settings';
import {
  showUpdateGroupMembersByConvoId,
  useGroupCommonNoShow,
  useShowInviteContactToGroupCb,
} from '../../../actions/group_details';
import { ActionRow, type OfConversation } from './ActionRow';

const { TIMER, USER_ROUND, USER_ROUND_PLUS } = LUCIDE_ICONS_UNICODE;

interface DualRowProps extends OfConversation {
  /**
   * Says which copy of the row this is, not whether we are an admin. The components compare it
   * with our actual role.
   */
  asAdmin: boolean;
}

export function InviteContactsToGroupV2Button({ conversationId }: OfConversation) {
  // Has no `asAdmin`, as this row has a single copy; whether it shows rests with the hook.
  return (
    <ActionRow
      onClick={useShowInviteContactToGroupCb(conversationId)}
      text={{ token: 'membersInvite' }}
      icon={USER_ROUND_PLUS}
      dataTestId="invite-contacts-menu-option"
    />
  );
}

export function UpdateGroupMembersButton({ conversationId, asAdmin }: DualRowProps) {
  const isGroup = useIsClosedGroup(conversationId);
  const isOver = useGroupCommonNoShow(conversationId);
  const weAreAdmin = useWeAreAdmin(conversationId);
  // If we are an admin, the copy with `asAdmin` true passes and the other fails; if not, it is the
  // other way round. So at most one copy shows, and none if this isn't a closed group or
  // useGroupCommonNoShow returns true.
  const isShown = isGroup && !isOver && weAreAdmin === asAdmin;
  // Both copies run the same function on a click. Just the label and the test id tell managing
  // members from viewing them.
  return (
    <ActionRow
      onClick={isShown ? () => showUpdateGroupMembersByConvoId(conversationId) : null}
      text={{ token: asAdmin ? 'manageMembers' : 'groupMembers' }}
      icon={USER_ROUND}
      dataTestId={asAdmin ? 'manage-members-menu-option' : 'group-members-menu-option'}
    />
  );
}

export function UpdateDisappearingMessagesButton({ conversationId, asAdmin }: DualRowProps) {
  const isPublic = useIsPublic(conversationId);
  const isGroupV2 = useIsGroupV2(conversationId);
  const isOver = useGroupCommonNoShow(conversationId);
  const weAreAdmin = useWeAreAdmin(conversationId);
  const showPage = useShowConversationSettingsFor(conversationId);
  const setting = useDisappearingMessageSettingText({ convoId: conversationId });
  // Outside a group v2 our role is replaced by false, so in a private chat false === asAdmin holds
  // for the copy without `asAdmin`, and that one can show. In a group v2 where we are an admin,
  // true === asAdmin picks the admin copy instead. The parentheses matter: the role has to be
  // settled before it is compared.
  const isShown = !isPublic && !isOver && (isGroupV2 ? weAreAdmin : false) === asAdmin;
  return (
    <ActionRow
      onClick={isShown ? () => showPage?.({ settingsModalPage: 'disappearing_message' }) : null}
      text={{ token: 'disappearingMessages' }}
      subText={setting}
      icon={TIMER}
      dataTestId="disappearing-messages-menu-option"
    />
  );
}
