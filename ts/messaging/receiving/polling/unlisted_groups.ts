/** Removes groups that were left on another of our devices: our configuration no longer lists them. */
import { type GroupPubkeyType, PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { ed25519Str } from '../../../util/string';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { ConvoHub } from '../../conversations/registry';
import { deleteGroup } from '../../conversations/remove/group';
import { getSwarmPollingInstance } from './swarm_poller';

/**
 * Removes a group if our configuration no longer lists it. Call it after a poll of the group. If it returns
 * true, the group is gone, and the results of the poll have to be discarded.
 */
export async function shouldLeaveNotPolledGroup(groupPk: GroupPubkeyType): Promise<boolean> {
  if (await UserGroupsWrapperActions.getGroup(groupPk)) return false;
  return notPollingForGroupAsNotInWrapper(groupPk, 'not in wrapper after poll');
}

/** Removes a group that our configuration does not list. Returns true if it has been removed. */
export async function notPollingForGroupAsNotInWrapper(
  key: string,
  reason: string,
): Promise<boolean> {
  if (!PubKey.is03Pubkey(key)) return false;
  // Remove no group before our configuration has been merged once. Until then, its list of groups may be
  // incomplete, for example if the saved configuration was lost.
  if (!(await UserGroupsWrapperActions.hasMerged())) return false;
  log.debug(
    `SwarmPolling: notPollingForGroupAsNotInWrapper ${ed25519Str(key)} with reason:"${reason}"`,
  );
  if (!ConvoHub.use().get(key)) {
    getSwarmPollingInstance().removePubkey(key, reason);
    return true;
  }
  await deleteGroup(key, { deletionType: 'doNotKeep', keepUnsent: true });
  return true;
}
