/** Leaves a group, or deletes it for everybody. Continues after a restart. */
import { UserUtils } from '../../identity/user';
import { ConversationInteractionType } from '../../shared/conversation_records';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { saveConversationInteractionErrorAsMessage } from '../conversations/interactions';
import { ConvoHub } from '../conversations/registry';
import { deleteGroup } from '../conversations/remove/group';
import { type GroupWorkFinishers, guardGroupWork } from '../jobs/group_work';
import { fetchGroupMessages } from './poll_group';

type Way = 'leave' | 'destroy';

/**
 * Leaves or deletes the group. Throws if the other members could not be notified; then the group is
 * unchanged. If another admin has just deleted the group for everybody, only removes it here.
 */
export async function leaveGroup(groupPk: GroupPubkeyType, way: Way): Promise<void> {
  const isDestroyed = (await UserGroupsWrapperActions.getGroup(groupPk))?.destroyed;
  await guardGroupWork({ kind: way, groupPk }, () => remove(groupPk, isDestroyed ? 'forget' : way));
}

/** Continues leaving a group after the application has ended in between. */
export const finishLeaving: GroupWorkFinishers['leave'] = async ({ groupPk, kind }, isLastTry) => {
  const group = await UserGroupsWrapperActions.getGroup(groupPk);
  if (!ConvoHub.use().get(groupPk)) {
    if (group) await UserGroupsWrapperActions.eraseGroup(groupPk);
    return;
  }
  const isOver = !group || group.kicked || group.destroyed;
  try {
    await remove(groupPk, isOver ? 'forget' : kind);
  } catch (error) {
    const interactionType = ConversationInteractionType.Leave;
    if (isLastTry) {
      await saveConversationInteractionErrorAsMessage({ conversationId: groupPk, interactionType });
    }
    throw error;
  }
};

async function remove(groupPk: GroupPubkeyType, way: Way | 'forget'): Promise<void> {
  if (way === 'leave' && (await wouldLeaveNoAdmin(groupPk))) {
    throw new Error('the last admin of a group can only delete it');
  }
  await deleteGroup(groupPk, {
    deletionType: 'doNotKeep',
    sendLeaveMessage: way === 'leave',
    forceDestroyForAllMembers: way === 'destroy',
  });
}

/**
 * Returns true if we are the only admin. Polls the group first, since another admin may have left just now,
 * and throws if no node answers.
 */
async function wouldLeaveNoAdmin(groupPk: GroupPubkeyType): Promise<boolean> {
  if (!UserGroupsWrapperActions.getCachedGroup(groupPk)?.secretKey?.length) return false;
  await fetchGroupMessages(groupPk);
  const members = await MetaGroupWrapperActions.memberGetAll(groupPk);
  return !members.some(
    ({ pubkeyHex, memberStatus }) =>
      memberStatus === 'PROMOTION_ACCEPTED' && !UserUtils.isUsFromCache(pubkeyHex),
  );
}
