/** Makes members admins of a group. */
import uniq from 'lodash/uniq.js';
import { NetworkTime } from '../../network/storage/network_time';
import type { GroupPubkeyType, PubkeyType } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { ConvoHub } from '../conversations/registry';
import { GroupInvite } from '../jobs/group_invite';

/**
 * Adds a job for each member that sends them the group's key and then announces the promotion to the group.
 */
export async function promoteUsersInGroup({
  groupPk,
  toPromote,
}: {
  groupPk: GroupPubkeyType;
  toPromote: PubkeyType[];
}): Promise<void> {
  const secretKey = (await UserGroupsWrapperActions.getGroup(groupPk))?.secretKey;
  if (toPromote.length === 0 || !ConvoHub.use().get(groupPk) || !secretKey?.length) {
    log.info('promoteUsersInGroup: no members to promote, or we are not an admin');
    return;
  }
  const now = NetworkTime.now();
  for (const [index, member] of uniq(toPromote).entries()) {
    // No two notices may have the same time.
    const announcedAs = now + index;
    await GroupInvite.addJob({ groupPk, member, inviteAsAdmin: true, announcedAs });
  }
}
