/** Buttons for admins in a list of members: invite again and promote. */
import { tr } from '../../localization/locale_tools';
import { promoteUsersInGroup } from '../../messaging/groups/promote_members';
import { GroupInvite } from '../../messaging/jobs/group_invite';
import { VessaButtonColor, VessaButtonType } from '../../shared/dialogs';
import { ToastUtils } from '../../shared/notices';
import type { GroupPubkeyType, PubkeyType } from '../../shared/pub_key';
import { useMember } from '../../store/groups/selectors';
import { VessaButton, VessaButtonShape } from '../../ui/buttons/VessaButton';
import { getFeatureFlag } from '../../util/feature_flags';
import { log } from '../../util/logger';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';

interface MemberOfGroup {
  pubkey: PubkeyType;
  groupPk: GroupPubkeyType;
}

const LOOK = { buttonShape: VessaButtonShape.Square, buttonType: VessaButtonType.Solid };

/** Sends an invitation or promotion again. Hidden for ordinary members who have accepted their invitation. */
export function ResendButton({ pubkey, groupPk }: MemberOfGroup) {
  const { memberStatus = '', nominatedAdmin } = useMember(pubkey, groupPk) ?? {};
  const isTesting = getFeatureFlag('useClosedGroupV2QAButtons');
  if (memberStatus === 'INVITE_ACCEPTED' && !(isTesting && nominatedAdmin)) return null;
  return (
    <VessaButton
      {...LOOK}
      text={tr('resend')}
      disabled={/SENDING$|^REMOVED/.test(memberStatus)}
      dataTestId="resend-invite-button"
      onClick={() => resend({ pubkey, groupPk }).catch(reportFailure)}
    />
  );
}

export function PromoteButton({ pubkey, groupPk }: MemberOfGroup) {
  const { memberStatus, nominatedAdmin } = useMember(pubkey, groupPk) ?? {};
  const isTesting = getFeatureFlag('useClosedGroupV2QAButtons');
  if (!isTesting || memberStatus !== 'INVITE_ACCEPTED' || nominatedAdmin) return null;
  return (
    <VessaButton
      {...LOOK}
      text={tr('promote')}
      buttonColor={VessaButtonColor.Danger}
      dataTestId="resend-promote-button"
      onClick={() => promoteUsersInGroup({ groupPk, toPromote: [pubkey] }).catch(reportFailure)}
    />
  );
}

/** Sends the invitation or promotion again. The member's row shows the progress. */
async function resend({ pubkey, groupPk }: MemberOfGroup): Promise<void> {
  const group = await UserGroupsWrapperActions.getGroup(groupPk);
  const member = await MetaGroupWrapperActions.memberGet(groupPk, pubkey);
  if (!group?.secretKey?.length || !member) {
    log.warn('tried to resend invite but we do not have correct details');
    return;
  }
  // For a failed promotion, call `promoteUsersInGroup`, which also tells the group about its new admin. The
  // job `GroupInvite` only sends the invitation.
  if (/^PROMOTION_(FAILED|NOT_SENT)$/.test(member.memberStatus)) {
    await promoteUsersInGroup({ groupPk, toPromote: [pubkey] });
  } else {
    await GroupInvite.addJob({ groupPk, member: pubkey, inviteAsAdmin: member.nominatedAdmin });
  }
}

function reportFailure(error: unknown): void {
  log.warn('sending an invitation or promotion again failed:', error);
  ToastUtils.pushGenericError();
}
