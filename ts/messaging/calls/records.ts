/** Calls as their conversation keeps them. */
import { UserUtils } from '../../identity/user';
import { NetworkTime } from '../../network/storage/network_time';
import { READ_MESSAGE_STATE } from '../../shared/message_records';
import { addSingleIncomingMessage, addSingleOutgoingMessage } from '../conversations/add_message';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import { getMessageReadyToDisappear } from '../disappearing/ready_to_disappear';
import { type ExpireUpdate, forcedDeleteAfterSendMsgSetting } from '../disappearing/rules';
import type { MessageModel } from '../messages/message';

/** Of the message that has brought the offer. */
export interface OfferDetails {
  messageHash: string;
  expireDetails: ExpireUpdate | null;
}

export async function addStartedCall(peer: string, isVideo: boolean): Promise<void> {
  const convo = ConvoHub.use().getOrThrow(peer);
  const setting = forcedDeleteAfterSendMsgSetting(convo);
  const message = await addSingleOutgoingMessage(convo, {
    callNotificationType: 'started-call',
    callMedia: isVideo ? 'video' : 'audio',
    sent_at: NetworkTime.now(),
    ...setting,
  });
  getMessageReadyToDisappear(convo, message, 0, {
    expirationType: setting.expirationType,
    expirationTimer: setting.expireTimer,
    messageExpirationFromRetrieve: null,
  });
  await message.commit();
}

export async function addAnsweredCall(peer: string, details?: OfferDetails): Promise<void> {
  const convo = ConvoHub.use().getOrThrow(peer);
  const now = NetworkTime.now();
  await raise(convo, now);
  await addSingleIncomingMessage(convo, {
    callNotificationType: 'answered-a-call',
    source: UserUtils.getOurPubKeyStrFromCache(),
    sent_at: now,
    received_at: now,
    unread: READ_MESSAGE_STATE.read,
    messageHash: details?.messageHash,
    ...forcedDeleteAfterSendMsgSetting(convo),
  });
}

export async function addMissedCall(
  peer: string,
  details?: OfferDetails,
): Promise<MessageModel | undefined> {
  const convo = ConvoHub.use().get(peer);
  if (!convo) return undefined;
  const now = NetworkTime.now();
  if (convo.getActiveAt() || convo.isHidden()) await raise(convo, now);
  const message = await addSingleIncomingMessage(convo, {
    callNotificationType: 'missed-call',
    source: peer,
    sent_at: now,
    received_at: now,
    expireTimer: 0,
    messageHash: details?.messageHash,
  });
  getMessageReadyToDisappear(convo, message, 0, details?.expireDetails ?? null);
  await message.commit();
  return message;
}

/** It is among the others again, and first of all. */
export async function raise(convo: ConversationModel, activeAt: number): Promise<void> {
  convo.setActiveAt(activeAt);
  await convo.unhideIfNeeded(false);
  await convo.commit();
}
