/*
 * Builds the rows for sharing and moderating a community. The components don't check the kind of
 * conversation or our rights; they take what their hooks return, and ActionRow omits the row if
 * that is null or undefined. Icons come either as a font sign, which ActionRow wraps, or as a
 * finished legacy icon element.
 */
import { PLURAL_COUNT_OTHER } from '../../../../localization/locale_tools';
import { LUCIDE_ICONS_UNICODE } from '../../../../ui/icons/font_icons';
import { PanelIconVessaLegacyIcon } from '../../../../ui/panel_rows/PanelIconButton';
import {
  useShowCopyCommunityUrlCb,
  useShowInviteContactToCommunity,
} from '../../../actions/communities/invitations';
import {
  useAddModeratorsCb,
  useBanUserCb,
  useRemoveModeratorsCb,
  useUnbanUserCb,
} from '../../../actions/communities/moderation';
import { ActionRow, type OfConversation } from './ActionRow';

const { COPY, USER_ROUND_CHECK, USER_ROUND_PLUS, USER_ROUND_X } = LUCIDE_ICONS_UNICODE;
/**
 * For the legacy icons, which are built here and take their colour as a prop. ActionRow uses a
 * ready element unchanged.
 */
const iconColor = 'var(--text-primary-color)';

export function CopyCommunityUrlButton({ conversationId }: OfConversation) {
  return (
    <ActionRow
      onClick={useShowCopyCommunityUrlCb(conversationId)}
      text={{ token: 'communityUrlCopy' }}
      icon={COPY}
      dataTestId="copy-community-url-menu-option"
    />
  );
}

export function InviteContactsToCommunityButton({ conversationId }: OfConversation) {
  return (
    <ActionRow
      onClick={useShowInviteContactToCommunity(conversationId)}
      text={{ token: 'membersInvite' }}
      icon={USER_ROUND_PLUS}
      dataTestId="invite-contacts-menu-option"
    />
  );
}

export function BanFromCommunityButton({ conversationId }: OfConversation) {
  // Banning and unbanning are two rows with a hook each, so neither label changes with any state,
  // unlike that of the pin row.
  return (
    <ActionRow
      onClick={useBanUserCb(conversationId)}
      text={{ token: 'banUser' }}
      icon={USER_ROUND_X}
      dataTestId="ban-user-menu-option"
    />
  );
}

export function UnbanFromCommunityButton({ conversationId }: OfConversation) {
  return (
    <ActionRow
      onClick={useUnbanUserCb(conversationId)}
      text={{ token: 'banUnbanUser' }}
      icon={USER_ROUND_CHECK}
      dataTestId="unban-user-menu-option"
    />
  );
}

export function AddAdminCommunityButton({ conversationId }: OfConversation) {
  // This text takes a count. PLURAL_COUNT_OTHER asks for the general plural form, as no real
  // number of people is known at this point.
  return (
    <ActionRow
      onClick={useAddModeratorsCb(conversationId)}
      text={{ token: 'addAdmin', count: PLURAL_COUNT_OTHER }}
      icon={<PanelIconVessaLegacyIcon iconType="addModerator" iconColor={iconColor} />}
      dataTestId="add-admins-menu-option"
    />
  );
}

export function RemoveAdminCommunityButton({ conversationId }: OfConversation) {
  // Has a hook of its own, apart from the one for adding, so either row can show without the
  // other.
  return (
    <ActionRow
      onClick={useRemoveModeratorsCb(conversationId)}
      text={{ token: 'adminRemove' }}
      icon={<PanelIconVessaLegacyIcon iconType="deleteModerator" iconColor={iconColor} />}
      dataTestId="remove-admins-menu-option"
    />
  );
}
