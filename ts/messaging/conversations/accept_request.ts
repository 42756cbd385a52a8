import { type GroupPubkeyType, PubKey } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { timeout } from '../../util/promise';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { saveOurDumps } from '../config_sync/save_dumps';
import { pollAndAnswer } from '../groups/invite_response';
import { sendMessageRequestResponse } from '../sending/automatic/send_request_response';
import { addOutgoingApprovalMessage } from './add_message';
import type { ConversationModel } from './conversation';
import { ConvoHub } from './registry';

const LONGEST_WAIT_FOR_POLL = 10 * DURATION.SECONDS;

/**
 * Accepts a message request or a group invitation. Writing to somebody or calling them does this, too. If
 * they had sent no request, only marks the conversation as accepted.
 */
export async function handleAcceptConversationRequestWithoutConfirm({
  convoId,
  approvalMessageTimestamp,
}: {
  convoId: string;
  approvalMessageTimestamp: number;
}): Promise<void> {
  const convo = ConvoHub.use().get(convoId);
  if (!convo || isAccepted(convo) || !(convo.isPrivate() || convo.isClosedGroupV2())) {
    log.debug('Conversation is already approved or not private/03group');
    return;
  }
  const hasAskedUs = convo.didApproveMe();
  await convo.setIsApproved(true);
  if (PubKey.is03Pubkey(convoId)) {
    await joinGroup(convoId);
    return;
  }
  if (!hasAskedUs) return;
  const notice = await addOutgoingApprovalMessage(convo, approvalMessageTimestamp);
  await sendMessageRequestResponse(convo, notice);
}

/**
 * Returns true if the user has accepted the request or invitation. An invitation to a group also has to be
 * accepted in our list of groups. If saving that list has failed, the user can accept again.
 */
function isAccepted(convo: ConversationModel): boolean {
  const isInvitation =
    PubKey.is03Pubkey(convo.id) &&
    Boolean(UserGroupsWrapperActions.getCachedGroup(convo.id)?.invitePending);
  return convo.isApproved() && !isInvitation;
}

/**
 * Joins a group to which we were invited. Our answer to the invitation is sent after the first poll of the
 * group. Waits for that, but only for a limited time.
 */
async function joinGroup(groupPk: GroupPubkeyType): Promise<void> {
  const group = await UserGroupsWrapperActions.getGroup(groupPk);
  if (!group) {
    log.warn('cannot approve a non existing group in user group');
    return;
  }
  await UserGroupsWrapperActions.acceptGroup(groupPk);
  await saveOurDumps();
  const convo = ConvoHub.use().get(groupPk);
  convo?.setLastJoinedTimestamp(group.joinedAtSeconds * DURATION.SECONDS);
  // Approve the group again: while the acceptance was being saved, changes from another device may have
  // restored the invitation.
  await convo?.setIsApproved(true, false);
  await convo?.commit();
  await timeout(pollAndAnswer(groupPk), LONGEST_WAIT_FOR_POLL).catch(error => {
    log.warn(
      `joinGroup: the answer to the invitation waits for the first poll: ${(error as Error).message}`,
    );
  });
}
