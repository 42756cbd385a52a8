/** Deletes a group because the user leaves or destroys it, or because we were removed from it. */
import { ConfigDumpData } from '../../../data/config_dump';
import { UserUtils } from '../../../identity/user';
import { tell } from '../../../shared/events';
import { type GroupPubkeyType, PubKey } from '../../../shared/pub_key';
import { PreConditionFailed } from '../../../util/errors';
import { JobQueues } from '../../../util/job_queue';
import { log } from '../../../util/logger';
import { toSeconds } from '../../../util/timestamp';
import { MetaGroupWrapperActions } from '../../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { VessaUtilConvoInfoVolatile } from '../../config_sync/mirrors/convo_info_volatile';
import { forgetGroupDump, saveOurDumps } from '../../config_sync/save_dumps';
import { removeGroupDetailsFromSlice } from '../../groups/loaded_groups';
import { pollGroupNow } from '../../groups/poll_group';
import { UserSync } from '../../jobs/user_sync';
import { getSwarmPollingInstance } from '../../receiving/polling/swarm_poller';
import { deleteAllMessagesByConvoIdNoConfirmation } from '../clear';
import type { ConversationModel } from '../conversation';
import { resetLastHashesForConversation } from '../reset_last_hashes';
import { destroyGroup } from './destroy_group';
import { leaveClosedGroup } from './send_leave_messages';
import {
  deleteConvoInitialChecks,
  type KeepUnsent,
  removeGroupOrCommunityFromDBAndRedux,
} from './shared_steps';

interface DeleteGroupOptions extends KeepUnsent {
  /** The two "keep" types leave an empty conversation that shows what has happened to the group. */
  deletionType: 'doNotKeep' | 'keepAsKicked' | 'keepAsDestroyed';
  /** When an admin has removed us, in milliseconds. Now by default. */
  removedAt?: number;
  /** Tells the members that we leave. */
  sendLeaveMessage?: boolean;
  /** Destroys the group even if it has other admins. */
  forceDestroyForAllMembers?: boolean;
  /** Makes the next poll fetch all messages again, in case we are invited again. True by default. */
  clearFetchedHashes?: boolean;
}

const deletions = new JobQueues();

/**
 * Deletes a group on this device. Leaves or destroys it first, depending on `options`. If the members could
 * not be told, throws and changes nothing.
 */
export async function deleteGroup(
  groupPk: GroupPubkeyType,
  options: DeleteGroupOptions,
): Promise<void> {
  const isAnnounced = options.sendLeaveMessage || options.forceDestroyForAllMembers;
  // Right after the account was restored, the keys have not arrived yet. Poll before joining the queue: if the
  // group has ended, the poll deletes it, too, and waits for that.
  if (isAnnounced && !(await hasKeys(groupPk))) await pollGroupNow(groupPk);
  const queue = deletions.of(groupPk);
  // While the user deletes the group, a poll may find out that the group has ended. Don't keep an empty
  // conversation then.
  const id = queue.has('doNotKeep') ? 'doNotKeep' : options.deletionType;
  return queue.addWithId(id, () => deleteNow(groupPk, options));
}

async function deleteNow(groupPk: GroupPubkeyType, options: DeleteGroupOptions): Promise<void> {
  if (!PubKey.is03Pubkey(groupPk)) throw new PreConditionFailed('deleteGroup excepts a 03-group');
  const convo = await deleteConvoInitialChecks(groupPk, 'Group', true);
  if (!convo?.isClosedGroup()) return;
  const poller = getSwarmPollingInstance();
  poller.removePubkey(groupPk, 'deleteGroup');
  try {
    await tellOthers(convo, groupPk, options);
  } catch (error) {
    if (!convo.isKickedFromGroup()) poller.addGroupId(groupPk);
    throw error;
  }
  if (options.deletionType === 'doNotKeep') {
    await deleteAllMessagesByConvoIdNoConfirmation(groupPk);
    if (!options.keepUnsent) tell('chatDeleted', groupPk);
    await UserGroupsWrapperActions.eraseGroup(groupPk);
    await removeGroupOrCommunityFromDBAndRedux(groupPk);
  } else {
    await keepEmpty(groupPk, options.deletionType, options.removedAt);
    convo.triggerUIRefresh();
  }
  if (options.clearFetchedHashes ?? true) await resetLastHashesForConversation(groupPk);
  await VessaUtilConvoInfoVolatile.removeGroupFromWrapper(groupPk);
  await saveOurDumps();
  await UserSync.queueNewJobIfNeeded();
  await MetaGroupWrapperActions.free(groupPk);
  forgetGroupDump(groupPk);
  await ConfigDumpData.deleteDumpFor(groupPk);
  poller.removePubkey(groupPk, 'deleteGroup');
  removeGroupDetailsFromSlice({ groupPk });
}

async function tellOthers(
  convo: ConversationModel,
  groupPk: GroupPubkeyType,
  options: DeleteGroupOptions,
): Promise<void> {
  const { forceDestroyForAllMembers = false } = options;
  if (!(await hasKeys(groupPk))) {
    if (forceDestroyForAllMembers) {
      throw new Error('a group that cannot be read cannot be deleted for everyone');
    }
    return;
  }
  if (options.sendLeaveMessage) await leaveClosedGroup(convo);
  if (options.deletionType !== 'doNotKeep') return;
  const { secretKey, isLastAdmin } = await readOurRole(groupPk, forceDestroyForAllMembers);
  if (secretKey?.length && (isLastAdmin || forceDestroyForAllMembers)) {
    await destroyGroup(groupPk, secretKey);
  } else if (forceDestroyForAllMembers) {
    throw new Error('only an admin can delete a group for everyone');
  }
}

/** Returns false if we have no keys of the group. Without them nothing can be written to it. */
async function hasKeys(groupPk: GroupPubkeyType): Promise<boolean> {
  try {
    await MetaGroupWrapperActions.infoGet(groupPk);
    return (await MetaGroupWrapperActions.keyGetAll(groupPk)).length > 0;
  } catch (error) {
    log.warn(`deleteGroup: MetaGroupWrapperActions for ${groupPk} does not exist.`, error);
    return false;
  }
}

async function readOurRole(groupPk: GroupPubkeyType, mustSucceed: boolean) {
  try {
    const members = await MetaGroupWrapperActions.memberGetAll(groupPk);
    const group = await UserGroupsWrapperActions.getGroup(groupPk);
    const isLastAdmin = !members.some(
      ({ pubkeyHex, nominatedAdmin }) => nominatedAdmin && !UserUtils.isUsFromCache(pubkeyHex),
    );
    return { secretKey: group?.secretKey, isLastAdmin };
  } catch (error) {
    if (mustSucceed) throw error;
    log.warn('deleteGroup: reading our role in the group failed:', error);
    return { secretKey: null, isLastAdmin: false };
  }
}

async function keepEmpty(
  groupPk: GroupPubkeyType,
  deletionType: 'keepAsKicked' | 'keepAsDestroyed',
  removedAt: number | undefined,
): Promise<void> {
  await deleteAllMessagesByConvoIdNoConfirmation(groupPk);
  if (!(await UserGroupsWrapperActions.getGroup(groupPk))) return;
  const name = await readName(groupPk);
  if (name) await UserGroupsWrapperActions.setGroup({ pubkeyHex: groupPk, name });
  // Both of these functions also delete our keys of the group.
  await (deletionType === 'keepAsKicked'
    ? UserGroupsWrapperActions.markGroupKicked(groupPk, removedAt && toSeconds(removedAt))
    : UserGroupsWrapperActions.markGroupDestroyed(groupPk));
}

async function readName(groupPk: GroupPubkeyType): Promise<string | null> {
  try {
    return (await MetaGroupWrapperActions.infoGet(groupPk)).name;
  } catch {
    return null;
  }
}
