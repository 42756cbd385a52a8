/** What members say about themselves. Admins write it into the group's configuration. */
import type { GroupPubkeyType, PubkeyType } from '../../../shared/pub_key';
import { DURATION } from '../../../util/constants';
import { log } from '../../../util/logger';
import { MetaGroupWrapperActions } from '../../../webworker/wrappers/meta_group';
import { saveDumpsToDb } from '../../config_sync/save_dumps';
import { ConvoHub } from '../../conversations/registry';
import { GroupSync } from '../../jobs/group_sync';
import { checkIsLoaded, checkWeAreAdmin } from '../admin';
import { handleMemberRemovedFromUI } from '../change_members';
import { refreshGroupDetailsFromWrapper } from '../loaded_groups';

/** On a slow network, devices know its time only roughly; an answer follows within seconds. */
const CLOCK_ERROR = DURATION.MINUTES;

/** An answer that is read again later says nothing about whoever was promoted, removed or invited since. */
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
    const isWaitedFor = record && /^INVITE_(?!ACCEPTED)/.test(record.memberStatus);
    const invitedAtMs = (record?.invitedAtSeconds ?? 0) * DURATION.SECONDS;
    if (isWaitedFor && answeredAtMs >= invitedAtMs - CLOCK_ERROR) {
      await MetaGroupWrapperActions.memberSetInviteAccepted(groupPk, member);
      await takeOverProfile(groupPk, member).catch(error => {
        log.warn('the profile of a new member was not taken over:', error);
      });
      await GroupSync.queueNewJobIfNeeded(groupPk);
      await saveDumpsToDb(groupPk);
    }
  }
  await refreshGroupDetailsFromWrapper({ groupPk });
}

/** Who has come back since stays. */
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
    if (hasLeft && !member.memberStatus.startsWith('REMOVED')) {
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

/** They have sent it along with their answer. */
async function takeOverProfile(groupPk: GroupPubkeyType, member: PubkeyType): Promise<void> {
  const profile = ConvoHub.use().get(member)?.getPrivateProfileDetails();
  if (!profile) return;
  await MetaGroupWrapperActions.memberSetProfileDetails(groupPk, member, {
    name: profile.displayName,
    profilePicture: profile.toProfilePicture(),
    profileUpdatedSeconds: profile.getUpdatedAtSeconds(),
  });
}
