/** Another of our devices has left a group: our configuration no longer lists it. */
import { type GroupPubkeyType, PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { ed25519Str } from '../../../util/string';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { deleteGroup } from '../../conversations/remove/group';

/** Asked after a poll, whose results are then of no use any more. */
export async function shouldLeaveNotPolledGroup(groupPk: GroupPubkeyType): Promise<boolean> {
  if (await UserGroupsWrapperActions.getGroup(groupPk)) return false;
  await notPollingForGroupAsNotInWrapper(groupPk, 'not in wrapper after poll');
  return true;
}

export async function notPollingForGroupAsNotInWrapper(key: string, reason: string): Promise<void> {
  if (!PubKey.is03Pubkey(key)) return;
  log.debug(
    `SwarmPolling: notPollingForGroupAsNotInWrapper ${ed25519Str(key)} with reason:"${reason}"`,
  );
  await deleteGroup(key, {
    fromSyncMessage: true,
    sendLeaveMessage: false,
    deletionType: 'doNotKeep',
    deleteAllMessagesOnSwarm: false,
    forceDestroyForAllMembers: false,
    clearFetchedHashes: true,
  });
}
