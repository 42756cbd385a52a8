/** Leaves a group, or deletes it for everybody. Continues after a restart. */
import { UserUtils } from '../../identity/user';
import { ConversationInteractionType } from '../../shared/conversation_records';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { timeout } from '../../util/promise';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { saveConversationInteractionErrorAsMessage } from '../conversations/interactions';
import { ConvoHub } from '../conversations/registry';
import { deleteGroup } from '../conversations/remove/group';
import { type GroupWorkFinishers, guardGroupWork } from '../jobs/group_work';
import { pollOnceForKey } from '../receiving/polling/poll_key';

type Way = 'leave' | 'destroy';

const LONGEST_POLL = 10 * DURATION.SECONDS;

/**
 * Leaves or deletes the group. Throws if the other members could not be notified; then the group is
 * unchanged.
 */
export async function leaveGroup(groupPk: GroupPubkeyType, way: Way): Promise<void> {
  if (way === 'leave' && (await wouldLeaveNoAdmin(groupPk))) {
    throw new Error('the last admin of a group can only delete it');
  }
  await guardGroupWork({ kind: way, groupPk }, () => remove(groupPk, way));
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

function remove(groupPk: GroupPubkeyType, way: Way | 'forget'): Promise<void> {
  return deleteGroup(groupPk, {
    deletionType: 'doNotKeep',
    sendLeaveMessage: way === 'leave',
    forceDestroyForAllMembers: way === 'destroy',
  });
}

/**
 * Returns true if we are the only admin. Polls the group first, since another admin may have left just now.
 */
async function wouldLeaveNoAdmin(groupPk: GroupPubkeyType): Promise<boolean> {
  if (!UserGroupsWrapperActions.getCachedGroup(groupPk)?.secretKey?.length) return false;
  await timeout(pollOnceForKey([groupPk, 'groupv2']), LONGEST_POLL).catch(error => {
    log.warn('could not poll a group before leaving it:', error);
  });
  const members = await MetaGroupWrapperActions.memberGetAll(groupPk);
  return !members.some(
    ({ pubkeyHex, memberStatus }) =>
      memberStatus === 'PROMOTION_ACCEPTED' && !UserUtils.isUsFromCache(pubkeyHex),
  );
}
