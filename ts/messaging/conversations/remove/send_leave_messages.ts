/*
 * Builds the two messages that announce our departure, signs them into store requests with the
 * group's entry from the user groups configuration, and sends them as one sequence. The result
 * codes then decide whether the caller may go on deleting. It must therefore run while that entry
 * still exists and holds our keys.
 */
import { networkTimings } from '../../../network/network_timings';
import { StoreGroupRequestFactory } from '../../../network/storage/factories/store_group_request_factory';
import { NetworkTime } from '../../../network/storage/network_time';
import type { GroupPubkeyType } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { uuidV4 } from '../../../util/uuid';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { changeToDisappearingMessageType } from '../../disappearing/rules';
import {
  GroupUpdateMemberLeftMessage,
  GroupUpdateMemberLeftNotificationMessage,
} from '../../sending/content/group_updates';
import { sendSequence } from '../../sending/message_sender';
import type { ConversationModel } from '../conversation';

/**
 * Tells a group that we leave: sends a notice for the members, and a request for the admins, who then remove
 * us. Throws unless both are stored or we have been removed already.
 */
export async function leaveClosedGroup(convo: ConversationModel): Promise<void> {
  const groupPk = convo.id as GroupPubkeyType;
  const group = await UserGroupsWrapperActions.getGroup(groupPk);
  // Either credential will do: admins have a secret key, other members have authData. An empty
  // array counts as missing.
  if (!group?.secretKey?.length && !group?.authData?.length) {
    throw new Error('leaveClosedGroup: group from UserGroupsWrapperActions is null ');
  }
  const now = NetworkTime.now();
  const expireTimer = convo.getExpireTimer();
  // The notice follows the disappearing message setting of the chat, while the request below has
  // no timer.
  const notice = new GroupUpdateMemberLeftNotificationMessage({
    groupPk,
    createAtNetworkTimestamp: now,
    dbMessageIdentifier: uuidV4(),
    expirationType: changeToDisappearingMessageType(convo, expireTimer, convo.getExpirationMode()),
    expireTimer,
  });
  const request = new GroupUpdateMemberLeftMessage({
    groupPk,
    // Messages are identified by their date, so each needs its own.
    createAtNetworkTimestamp: now + 1,
    dbMessageIdentifier: uuidV4(),
    expirationType: 'unknown',
    expireTimer: 0,
  });
  const sortedSubRequests = await StoreGroupRequestFactory.makeGroupMessageSubRequest(
    [notice, request],
    group,
  );
  const results = await sendSequence(groupPk, sortedSubRequests, {
    allow401s: true,
    timeoutMs: networkTimings.groupPatience,
  });
  // A missing answer becomes an empty list, which then fails the comparison of lengths.
  const codes = results?.map(({ code }) => code) ?? [];
  // Check for 401 first: [401] has fewer codes than requests, yet it means that there is nothing
  // left to leave.
  if (codes.includes(401)) {
    log.info(`leaving ${convo.idForLogging()}: we were removed already`);
  } else if (codes.length !== sortedSubRequests.length || codes.some(code => code !== 200)) {
    log.warn(`failed to send our leaving messages for ${convo.idForLogging()}:`, codes);
    throw new Error('Failed to send our leaving message to 03 group');
  }
}
