/** Handles the messages of members who join or leave. Admins then update the group's configuration. */
import type { GroupPubkeyType, PubkeyType } from '../../../shared/pub_key';
import { DURATION } from '../../../util/constants';
import { log } from '../../../util/logger';
import { MetaGroupWrapperActions } from '../../../webworker/wrappers/meta_group';
import { saveDumpsToDb } from '../../config_sync/save_dumps';
import { GroupSync } from '../../jobs/group_sync';
import { copyProfileToGroup } from '../add_member';
import { checkIsLoaded, checkWeAreAdmin } from '../admin';
import { handleMemberRemovedFromUI } from '../change_members';
import { refreshGroupDetailsFromWrapper } from '../loaded_groups';
import { hasOpenInvitation, isBeingRemoved } from '../member_status';

/** How far the clocks of the admin and the member may differ. */
const CLOCK_ERROR = DURATION.MINUTES;

/**
 * Marks a member's invitation as accepted. Ignores the answer if it is older than the invitation, or if the
 * member was promoted or removed since.
 */
export async function inviteResponseReceived({
  groupPk,
  member,
  answeredAtMs,
}: {
  groupPk: GroupPubkeyType;
  member: PubkeyType;
  answeredAtMs: number;
}): Promise<void> {
  checkIsLoaded(groupPk, 'inviteResponseReceived');
  if (await checkWeAreAdmin(groupPk)) {
    const record = await MetaGroupWrapperActions.memberGet(groupPk, member);
    const isWaitedFor = record && hasOpenInvitation(record);
    const invitedAtMs = (record?.invitedAtSeconds ?? 0) * DURATION.SECONDS;
    if (isWaitedFor && answeredAtMs >= invitedAtMs - CLOCK_ERROR) {
      await MetaGroupWrapperActions.memberSetInviteAccepted(groupPk, member);
      await copyProfileToGroup(groupPk, member).catch(error => {
        log.warn('could not copy the profile of a new member:', error);
      });
      await GroupSync.queueNewJobIfNeeded(groupPk);
      await saveDumpsToDb(groupPk);
    }
  }
  await refreshGroupDetailsFromWrapper({ groupPk });
}

/**
 * If we are an admin, removes a member who has left. Ignores the message if they were invited again since.
 */
export async function handleMemberLeftMessage({
  groupPk,
  memberLeft,
  leftAtMs,
}: {
  groupPk: GroupPubkeyType;
  memberLeft: PubkeyType;
  leftAtMs: number;
}): Promise<void> {
  checkIsLoaded(groupPk, 'currentDeviceGroupMembersChange');
  if (await checkWeAreAdmin(groupPk)) {
    const member = await MetaGroupWrapperActions.memberGet(groupPk, memberLeft);
    const hasLeft = member && leftAtMs >= member.invitedAtSeconds * DURATION.SECONDS;
    if (hasLeft && !isBeingRemoved(member)) {
      await handleMemberRemovedFromUI({
        groupPk,
        removeMembers: [memberLeft],
        fromMemberLeftMessage: true,
        alsoRemoveMessages: false,
      });
    }
  }
  await refreshGroupDetailsFromWrapper({ groupPk });
}
