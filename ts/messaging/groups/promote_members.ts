/** Makes members admins of a group. */
import uniq from 'lodash/uniq.js';
import { UserUtils } from '../../identity/user';
import { StoreGroupRequestFactory } from '../../network/storage/factories/store_group_request_factory';
import { NetworkTime } from '../../network/storage/network_time';
import type { GroupPubkeyType, PubkeyType } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { timeoutWithAbort } from '../../util/promise';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { ConvoHub } from '../conversations/registry';
import { GroupInvite } from '../jobs/group_invite';
import { MessageSender } from '../sending/message_sender';
import { ClosedGroup, GroupUpdateMessageFactory } from './notices';

const LONGEST_PROMOTION = 2 * DURATION.MINUTES;

/** Throws when the group could not be told: nobody is promoted then. */
export async function promoteUsersInGroup({
  groupPk,
  toPromote,
}: {
  groupPk: GroupPubkeyType;
  toPromote: PubkeyType[];
}): Promise<void> {
  const convo = ConvoHub.use().get(groupPk);
  const secretKey = (await UserGroupsWrapperActions.getGroup(groupPk))?.secretKey;
  if (toPromote.length === 0 || !convo || !secretKey?.length) {
    log.info('promoteUsersInGroup: there is nobody to promote, or it is not for us to do');
    return;
  }
  const promoted = uniq(toPromote);
  const sentAt = NetworkTime.now();
  const row = await ClosedGroup.addUpdateMessage({
    convo,
    diff: { type: 'promoted', promoted },
    sender: UserUtils.getOurPubKeyStrFromCache(),
    sentAt,
    expireUpdate: null,
    markAlreadySent: false,
    messageHash: null,
  });
  const message = await GroupUpdateMessageFactory.getPromotedControlMessage({
    adminSecretKey: secretKey,
    convo,
    groupPk,
    promoted,
    createAtNetworkTimestamp: sentAt,
    dbMessageIdentifier: row.id,
  });
  const sortedSubRequests = await StoreGroupRequestFactory.makeGroupMessageSubRequest([message], {
    secretKey,
    authData: null,
  });
  const controller = new AbortController();
  const sending = MessageSender.sendEncryptedDataToSnode({
    destination: groupPk,
    sortedSubRequests,
    method: 'batch',
    abortSignal: controller.signal,
    allow401s: false,
  });
  const results = await timeoutWithAbort(sending, LONGEST_PROMOTION, controller);
  if (results?.[0]?.code !== 200) {
    throw new Error('promoteUsersInGroup: failed to store change');
  }
  for (const member of promoted) {
    await GroupInvite.addJob({ groupPk, member, inviteAsAdmin: true });
  }
}
