/**
 * Changes the disappearing-message timer of a conversation. The change may come from the user, from somebody
 * else, or from another device of ours.
 */
import { PellamService } from '../../../protos';
import { Data } from '../../data/data';
import { UserUtils } from '../../identity/user';
import { NetworkTime } from '../../network/storage/network_time';
import type { DisappearingMode } from '../../shared/config_records';
import type { TimerSetting } from '../../shared/message_records';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { UserConfigWrapperActions } from '../../webworker/wrappers/user_config';
import { addSingleIncomingMessage, addSingleOutgoingMessage } from '../conversations/add_message';
import type { ConversationModel } from '../conversations/conversation';
import { tellOfGoneMessages } from '../conversations/remove_message';
import { UserSync } from '../jobs/user_sync';
import type { MessageModel } from '../messages/message';
import { announceTimer, findGroupKey, setTimerOfGroup } from './announce_timer';
import {
  changeToDisappearingMessageType,
  getExpireDetailsForOutgoingMessage,
  setExpirationStartTimestamp,
} from './rules';

const { EXPIRATION_TIMER_UPDATE } = PellamService.DataMessage.Flags;

interface TimerChange {
  /** If mode or timer are missing, the timer is switched off. */
  providedDisappearingMode?: DisappearingMode;
  /** In seconds. */
  providedExpireTimer?: number;
  /** The account that made the change. Our own by default. */
  providedSource?: string;
  /** When the change was made, in milliseconds. Undefined for changes made on this device. */
  sentAt?: number;
  /** True if the change was made on another device of ours. */
  fromSync: boolean;
  /** The change comes from our configuration, so no notice is added. */
  fromConfigMessage: boolean;
  fromCurrentDevice: boolean;
  /** False if the caller saves the conversation itself. */
  shouldCommitConvo?: boolean;
  /** The received message that announces the change. It is stored as the notice in the chat. */
  existingMessage?: MessageModel;
  messageHash?: string | null;
}

/**
 * Applies a change of the timer, and sends it if it was made on this device. Returns true if a notice of the
 * change was added.
 */
export async function updateExpireTimer(
  convo: ConversationModel,
  change: TimerChange,
): Promise<boolean> {
  if (!convo.isPrivate() && !convo.isClosedGroupV2()) {
    throw new Error(
      'updateExpireTimer() Disappearing messages are only supported in 03-groups and private chats',
    );
  }
  const { fromSync, fromConfigMessage, fromCurrentDevice, sentAt } = change;
  const isRemote = !fromCurrentDevice && Boolean(sentAt || fromSync || fromConfigMessage);
  const setting = readSetting(change);
  const isOursToSign = !isRemote && convo.isClosedGroupV2();
  const groupKey = isOursToSign ? await findGroupKey(convo) : null;
  if (isOursToSign && !groupKey) return false;
  // Place the notice just before the first message with the new timer, and in the same second as the change of
  // the group: if two admins change the timer, this second decides.
  const noticeTime = (sentAt ?? NetworkTime.now()) - 1;
  if (groupKey) await setTimerOfGroup(convo.id as GroupPubkeyType, setting.expireTimer);

  const old = {
    mode: convo.getExpirationMode() ?? 'off',
    expireTimer: convo.getExpireTimer() ?? 0,
  };
  // A received message only adds a notice. Otherwise an old message that is received again would undo a newer
  // setting.
  if (fromCurrentDevice || fromConfigMessage) convo.setExpirationArgs(setting);
  if (convo.isMe() && fromCurrentDevice) {
    await UserConfigWrapperActions.setNoteToSelfExpiry(setting.expireTimer);
  }
  if (fromConfigMessage) {
    const source = UserUtils.getOurPubKeyStrFromCache();
    await removeOldNotices(convo, { ...getExpireDetailsForOutgoingMessage(convo), source });
    if (change.shouldCommitConvo ?? true) await convo.commit();
    return false;
  }
  let notice: MessageModel;
  try {
    notice = await addNotice(convo, { ...change, ...setting, noticeTime, isRemote });
  } catch (error) {
    // The change could not be stored, for example on a full disk. So restore the old timer, except in a
    // group, whose configuration already has the new one.
    if (fromCurrentDevice && !groupKey) await restoreTimer(convo, old);
    throw error;
  }
  if (convo.getActiveAt()) convo.noteActivity(noticeTime);
  if (change.shouldCommitConvo ?? true) await convo.commit();
  await removeOldNotices(convo);
  // Until our other devices have the new timer, what is written there does not disappear.
  if (fromCurrentDevice && !groupKey) UserSync.pushAtOnce();
  if (!isRemote) await announceTimer(convo, notice, noticeTime, groupKey);
  return true;
}

async function restoreTimer(
  convo: ConversationModel,
  old: ReturnType<typeof readSetting>,
): Promise<void> {
  convo.setExpirationArgs(old);
  if (convo.isMe()) await UserConfigWrapperActions.setNoteToSelfExpiry(old.expireTimer);
}

function readSetting({
  providedDisappearingMode: mode,
  providedExpireTimer: expireTimer,
}: TimerChange): {
  mode: DisappearingMode;
  expireTimer: number;
} {
  return mode && expireTimer ? { mode, expireTimer } : { mode: 'off', expireTimer: 0 };
}

type Notice = TimerChange &
  ReturnType<typeof readSetting> & { noticeTime: number; isRemote: boolean };

/** Adds the notice of the change. The notice itself disappears after the new timer, too. */
async function addNotice(convo: ConversationModel, change: Notice): Promise<MessageModel> {
  const { existingMessage, mode, expireTimer, noticeTime, isRemote } = change;
  const expirationType = changeToDisappearingMessageType(convo, expireTimer, mode);
  if (existingMessage) {
    existingMessage.set({ expirationType, expireTimer });
    if (!existingMessage.getExpirationStartTimestamp()) {
      const startedAt = setExpirationStartTimestamp(mode, existingMessage.getSentAt());
      existingMessage.setMessageExpirationStartTimestamp(startedAt);
    }
    await existingMessage.setToExpire();
    await existingMessage.commit();
    return existingMessage;
  }
  const source = change.providedSource ?? UserUtils.getOurPubKeyStrFromCache();
  const attributes = {
    flags: EXPIRATION_TIMER_UPDATE,
    expirationTimerUpdate: { expirationType, expireTimer, source, fromSync: change.fromSync },
    ...(change.messageHash && { messageHash: change.messageHash }),
    expirationType,
    expireTimer,
    sent_at: noticeTime,
  };
  if (!isRemote) return addSingleOutgoingMessage(convo, attributes);
  const received = {
    ...attributes,
    expirationStartTimestamp: setExpirationStartTimestamp(mode, noticeTime),
  };
  // A change that we have made on another device must not count as unread.
  return UserUtils.isUsFromCache(source)
    ? addSingleOutgoingMessage(convo, { ...received, sent: true })
    : addSingleIncomingMessage(convo, { ...received, source, received_at: noticeTime });
}

/**
 * Deletes older notices about timer changes. Keeps only the latest one, or in a direct chat the latest of
 * each person. Pass the timer that has just arrived with a configuration as `current`, to delete a notice of
 * another one: the notice of the current timer may have expired before this device could fetch it.
 */
export async function removeOldNotices(
  convo: ConversationModel,
  current?: TimerSetting & { source?: string },
): Promise<void> {
  const isPrivate = convo.isPrivate();
  const removed = await Data.cleanUpExpirationTimerUpdateHistory(convo.id, isPrivate, current);
  tellOfGoneMessages({ conversationId: convo.id, messageIds: removed });
}
