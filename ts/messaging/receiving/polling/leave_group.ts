/** Another of our devices has left a group: our configuration no longer lists it. */
import { type GroupPubkeyType, PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { ed25519Str } from '../../../util/string';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { ConvoHub } from '../../conversations/registry';
import { deleteGroup } from '../../conversations/remove/group';
import { getSwarmPollingInstance } from './swarm_poller';

/** Asked after a poll, whose results are then of no use any more. */
export async function shouldLeaveNotPolledGroup(groupPk: GroupPubkeyType): Promise<boolean> {
  if (await UserGroupsWrapperActions.getGroup(groupPk)) return false;
  return notPollingForGroupAsNotInWrapper(groupPk, 'not in wrapper after poll');
}

/** Whether the group was left. */
export async function notPollingForGroupAsNotInWrapper(
  key: string,
  reason: string,
): Promise<boolean> {
  if (!PubKey.is03Pubkey(key)) return false;
  // what was saved of our groups may have been lost, and the swarm has not told them again yet
  if (!(await UserGroupsWrapperActions.hasMerged())) return false;
  log.debug(
    `SwarmPolling: notPollingForGroupAsNotInWrapper ${ed25519Str(key)} with reason:"${reason}"`,
  );
  if (!ConvoHub.use().get(key)) {
    getSwarmPollingInstance().removePubkey(key, reason);
    return true;
  }
  await deleteGroup(key, {
    fromSyncMessage: true,
    sendLeaveMessage: false,
    deletionType: 'doNotKeep',
    deleteAllMessagesOnSwarm: false,
    forceDestroyForAllMembers: false,
    clearFetchedHashes: true,
  });
  return true;
}
