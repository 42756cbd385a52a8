/*
 * Shows a notice in a group whose invitation is still pending. It reads the group record, the
 * inviter and the approval from the store, draws nothing unless all conditions hold, and then
 * picks one of four texts. The choice depends on whether the inviter is known and whether we are
 * invited as an admin.
 */
import { tr } from '../../../localization/locale_tools';
import { PubKey } from '../../../shared/pub_key';
import { useConversationUsernameWithFallback } from '../../../store/conversations/hooks';
import {
  useSelectedConversationIdOrigin,
  useSelectedConversationKey,
  useSelectedHasMessages,
  useSelectedIsApproved,
} from '../../../store/conversations/selected';
import { getUserGroup } from '../../../store/groups/user_groups';
import { useAppSelector } from '../../../store/hooks';
import type { LocalizerProps } from '../../../ui/text/Localizer';
import { TextNotification } from './TextNotification';

/** Shows who has invited us to the selected group, while it has no messages. */
export function InvitedToGroup() {
  const id = useSelectedConversationKey();
  const group = useAppSelector(state => getUserGroup(state, id));
  const inviter = useSelectedConversationIdOrigin();
  const name = useConversationUsernameWithFallback(true, inviter);
  const isApproved = useSelectedIsApproved();
  const hasMessages = useSelectedHasMessages();
  const isInvited = group?.invitePending && !isApproved && !hasMessages;
  // A missing inviter is accepted and gets a text without a name. An inviter whose id is not an 05
  // key hides the notice.
  if (!isInvited || (inviter && !PubKey.is05Pubkey(inviter))) return null;

  const group_name = group.name || tr('unknown');
  // Holding the secret key of the group is what marks the invitation as one for an admin.
  const isAdmin = Boolean(group.secretKeyHex);
  let details: LocalizerProps;
  if (inviter) {
    const token = isAdmin ? 'groupInviteReinvite' : 'messageRequestGroupInvite';
    details = { token, name, group_name };
  } else {
    details = isAdmin
      ? { token: 'groupInviteReinviteYou', group_name }
      : { token: 'groupInviteYou' };
  }
  return <TextNotification details={details} isFloating />;
}
