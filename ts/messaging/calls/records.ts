/** Records calls as entries in the timeline of their conversation. */

import { UserUtils } from '../../identity/user';
import { NetworkTime } from '../../network/storage/network_time';
import { type CallMedia, READ_MESSAGE_STATE } from '../../shared/message_records';
import { addSingleIncomingMessage, addSingleOutgoingMessage } from '../conversations/add_message';
import type { ConversationModel } from '../conversations/conversation';
import { notifyMissedCall } from '../conversations/notify';
import { markConversationRead } from '../conversations/read_state';
import { ConvoHub } from '../conversations/registry';
import { removeMessage } from '../conversations/remove_message';
import { refreshInMemoryDetails } from '../conversations/unread_details';
import { getMessageReadyToDisappear } from '../disappearing/ready_to_disappear';
import {
  forcedDeleteAfterSendMsgSetting,
  setExpirationStartTimestamp,
} from '../disappearing/rules';
import type { MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import type { Call } from './library/call';
import { uuidOf } from './signalling';

const mediaOf = ({ isVideo }: { isVideo: boolean }): CallMedia => (isVideo ? 'video' : 'audio');

export async function addStartedCall(peer: string, isVideo: boolean): Promise<void> {
  const convo = ConvoHub.use().getOrThrow(peer);
  const now = NetworkTime.now();
  await addSingleOutgoingMessage(convo, {
    callNotificationType: 'started-call',
    callMedia: mediaOf({ isVideo }),
    sent_at: now,
    ...describeExpiry(convo, now),
  });
}

export async function addAnsweredCall(call: Call): Promise<void> {
  const convo = ConvoHub.use().getOrThrow(call.peer);
  const now = NetworkTime.now();
  await raise(convo, now);
  await addSingleIncomingMessage(convo, {
    callNotificationType: 'answered-a-call',
    callMedia: mediaOf(call),
    source: UserUtils.getOurPubKeyStrFromCache(),
    sent_at: now,
    received_at: now,
    unread: READ_MESSAGE_STATE.read,
    messageHash: call.offerDetails?.messageHash,
    ...describeExpiry(convo, now),
  });
}

/**
 * Returns the fields that let the entry of a call disappear some time after the call, if messages of the chat
 * disappear.
 */
function describeExpiry(convo: ConversationModel, calledAt: number) {
  const setting = forcedDeleteAfterSendMsgSetting(convo);
  if (setting.expireTimer === 0) return setting;
  const startedAt = setExpirationStartTimestamp('deleteAfterSend', calledAt);
  return { ...setting, expirationStartTimestamp: startedAt };
}

/**
 * Adds an entry about a missed call to its chat. The entry's id is made from that of the call, so that adding
 * it twice leaves only one entry.
 */
export async function addMissedCall(call: Call): Promise<void> {
  const { peer, id, offerDetails, choice, theirTime } = call;
  const convo = ConvoHub.use().get(peer);
  if (!convo) return;
  const now = NetworkTime.now();
  // Use the start of the call as the date, which is the same on all our devices. With another date, the entry
  // could stay unread here although the user has read it on another device.
  const missedAt = Math.min(now, theirTime);
  const message = await addSingleIncomingMessage(convo, {
    // `removeMissedCall` finds the entry by this id. A call that was declined here gets another id, so that
    // its entry stays.
    id: choice === 'declined' ? undefined : uuidOf(id),
    callNotificationType: 'missed-call',
    callMedia: mediaOf(call),
    source: peer,
    sent_at: missedAt,
    received_at: now,
    expireTimer: 0,
    messageHash: offerDetails?.messageHash,
  });
  getMessageReadyToDisappear(convo, message, 0, offerDetails?.expireDetails ?? null);
  await message.commit();
  if (convo.getActiveAt() || convo.isHidden())
    await raise(convo, Math.max(missedAt, convo.getActiveAt() ?? 0));
  await refreshInMemoryDetails(convo);
  if (choice !== 'declined') await notifyMissedCall(convo, message);
}

/**
 * Marks missed calls as read, because the user calls back without opening the chat. Changes nothing if there
 * are unread messages as well: their chat stays unread.
 */
export async function markMissedCallsRead(convo: ConversationModel): Promise<void> {
  const unread = await StoredMessages.getUnreadByConversation(convo.id, Number.MAX_SAFE_INTEGER);
  const isOther = (message: MessageModel) => message.get('callNotificationType') !== 'missed-call';
  if (unread.length === 0 || unread.some(isOther)) return;
  const newestUnreadDate = Math.max(...unread.map(message => message.getSentAt() ?? 0));
  markConversationRead(convo, { newestUnreadDate });
}

/** Removes the entry of a call that another device of ours has answered. */
export async function removeMissedCall(callId: bigint): Promise<void> {
  const message = await StoredMessages.getMessageById(uuidOf(callId));
  const convo = message && ConvoHub.use().get(message.get('conversationId'));
  if (!convo || message.get('callNotificationType') !== 'missed-call') return;
  await removeMessage(convo, message.id);
}

/** Moves the chat to the top of the list, and shows it if it was hidden. */
export async function raise(convo: ConversationModel, activeAt: number): Promise<void> {
  convo.setActiveAt(activeAt);
  await convo.unhideIfNeeded(false);
  await convo.commit();
}
