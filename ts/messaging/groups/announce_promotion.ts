import { StoreGroupRequestFactory } from '../../network/storage/factories/store_group_request_factory';
import type { GroupPubkeyType, PubkeyType } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { ConvoHub } from '../conversations/registry';
import { getExpireDetailsForOutgoingMessage } from '../disappearing/rules';
import { sendSequence } from '../sending/message_sender';
import { ClosedGroup, GroupUpdateMessageFactory } from './notices';

interface Promotion {
  groupPk: GroupPubkeyType;
  member: PubkeyType;
  /** The group's secret key. */
  secretKey: Uint8Array;
  /** The time of the notice, in milliseconds. */
  sentAt: number;
}

/**
 * Sends the group a notice that a member has become an admin. If that fails, the notice is sent again with
 * the next upload of the group's configuration.
 */
export async function announcePromotion(promotion: Promotion): Promise<void> {
  const { groupPk, member, secretKey, sentAt } = promotion;
  const convo = ConvoHub.use().get(groupPk);
  if (!convo) return;
  const promoted = [member];
  const row = await ClosedGroup.addUpdateMessage({
    convo,
    diff: { type: 'promoted', promoted },
    sentAt,
    expireUpdate: getExpireDetailsForOutgoingMessage(convo),
  });
  const message = await GroupUpdateMessageFactory.getPromotedControlMessage({
    adminSecretKey: secretKey,
    convo,
    groupPk,
    promoted,
    createAtNetworkTimestamp: sentAt,
    dbMessageIdentifier: row.id,
  });
  const requests = await StoreGroupRequestFactory.makeGroupMessageSubRequest([message], {
    secretKey,
    authData: null,
  });
  await sendSequence(groupPk, requests).catch(error => {
    log.warn('could not send the notice of a promotion:', error);
  });
}
