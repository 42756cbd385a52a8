/** Tells the admins of a group that we have accepted their invitation. */
import { UserUtils } from '../../identity/user';
import { NetworkTime } from '../../network/storage/network_time';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { sleepFor } from '../../util/promise';
import { ed25519Str } from '../../util/string';
import { uuidV4 } from '../../util/uuid';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { getSwarmPollingInstance } from '../receiving/polling/swarm_poller';
import { GroupUpdateInviteResponseMessage } from '../sending/content/group_updates';
import { MessageQueue } from '../sending/queue/message_queue';
import { hasOpenInvitation } from './member_status';

const DELAY_AFTER_POLL = 2 * DURATION.SECONDS;

/** Tells the admins that we have accepted the invitation. Resolves when the message is queued. */
export async function sendInviteResponseToGroup({
  groupPk,
}: {
  groupPk: GroupPubkeyType;
}): Promise<void> {
  log.info(`sendInviteResponseToGroup for group ${ed25519Str(groupPk)}`);
  const message = new GroupUpdateInviteResponseMessage({
    groupPk,
    createAtNetworkTimestamp: NetworkTime.now(),
    dbMessageIdentifier: uuidV4(),
    expirationType: 'unknown',
    expireTimer: 0,
    userProfile: await UserUtils.getOurProfile(),
  });
  await MessageQueue.use().sendToGroupV2({ message });
}

/**
 * Tells the admins that we have accepted the invitation. Needed if the application ended before they were
 * told.
 */
export async function answerIfForgotten(groupPk: GroupPubkeyType): Promise<void> {
  const ourId = UserUtils.getOurPubKeyStrFromCache();
  const us = await MetaGroupWrapperActions.memberGet(groupPk, ourId);
  if (us && hasOpenInvitation(us)) await sendInviteResponseToGroup({ groupPk });
}

/**
 * Polls the group, then sends our answer to the invitation, which needs the keys from that poll. Resolves
 * when the answer is queued.
 */
export function pollAndAnswer(groupPk: GroupPubkeyType): Promise<void> {
  return new Promise((resolve, reject) => {
    getSwarmPollingInstance().addGroupId(groupPk, async () => {
      await sleepFor(DELAY_AFTER_POLL);
      await sendInviteResponseToGroup({ groupPk }).then(resolve, reject);
    });
  });
}
