import type { UserGroup } from '../../../zuvodizu/zuvodizu_util_nodejs';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { deleteAllMessagesByConvoIdNoConfirmation } from '../conversations/clear';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import { deleteGroup } from '../conversations/remove/group';
import { resetLastHashesForConversation } from '../conversations/reset_last_hashes';
import { getSwarmPollingInstance } from '../receiving/polling/swarm_poller';
import { getLoadedGroup, refreshGroupDetailsFromWrapper } from './loaded_groups';

/**
 * Updates a group's conversation after its entry in our configuration has changed. Another of our devices may
 * have accepted the invitation, or learned that the group has ended.
 */
export async function handleUserGroupUpdate(group: UserGroup): Promise<void> {
  const groupPk = group.pubkeyHex as GroupPubkeyType;
  const isOver = group.kicked || group.destroyed;
  if (isOver && getLoadedGroup(groupPk)) {
    await deleteGroup(groupPk, { deletionType: group.kicked ? 'keepAsKicked' : 'keepAsDestroyed' });
    return;
  }
  const convo = ConvoHub.use().get(groupPk);
  if (!convo) return;
  const invitedAt = group.joinedAtSeconds * DURATION.SECONDS;
  const isAcceptedHere = convo.isApproved() && invitedAt <= convo.getLastJoinedTimestamp();
  if (!group.invitePending) await noteAcceptance(convo, invitedAt);
  if (isOver) return;
  if (group.invitePending && isAcceptedHere) {
    // We have accepted this invitation here, but another device received it later and marked the group as not
    // accepted. Undo that.
    await UserGroupsWrapperActions.setGroup({ pubkeyHex: groupPk, invitePending: false });
  } else if (group.invitePending && convo.isApproved()) await resetToInvitation(convo);
  if (!group.invitePending) getSwarmPollingInstance().addGroupId(groupPk);
  await refreshGroupDetailsFromWrapper({ groupPk });
}

/** Stores the time of the accepted invitation, so that a newer one can be recognised. */
async function noteAcceptance(convo: ConversationModel, invitedAt: number): Promise<void> {
  if (convo.getLastJoinedTimestamp() < invitedAt) {
    convo.setLastJoinedTimestamp(invitedAt);
    await convo.commit();
  }
  await convo.setIsApproved(true);
}

/**
 * Shows the group as an invitation again. While this device was off, we left the group or were removed, and
 * then were invited again.
 */
async function resetToInvitation(convo: ConversationModel): Promise<void> {
  getSwarmPollingInstance().removePubkey(convo.id, 'we were invited again');
  await convo.setIsApproved(false);
  await deleteAllMessagesByConvoIdNoConfirmation(convo.id);
  // Once the user has accepted, fetch all messages that the swarm still has, as our other devices do.
  await resetLastHashesForConversation(convo.id as GroupPubkeyType);
}
