import { PellamService } from '../../../protos';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import type { ConversationModel } from '../conversations/conversation';
import { UpdateMsgExpirySwarm } from '../jobs/message_expiry';
import type { MessageModel } from '../messages/message';
import { readLatestTime } from './expiry_clock';
import type { ExpireUpdate } from './rules';
import { isEndOfStorage } from './update_expiries';

const { EXPIRATION_TIMER_UPDATE } = PellamService.DataMessage.Flags;

/**
 * Gives a received message the timer that it was sent with, after which it disappears. `flags` are those of
 * the data message. The caller must save the message.
 */
export function getMessageReadyToDisappear(
  convo: ConversationModel,
  message: MessageModel,
  flags: number,
  expireUpdate: ExpireUpdate | null,
): MessageModel {
  if (convo.isOpenGroupV2()) {
    throw new Error(
      "getMessageReadyToDisappear() Disappearing messages aren't supported in communities",
    );
  }
  if (!expireUpdate) {
    log.debug('getMessageReadyToDisappear: the message has no timer');
    return message;
  }
  const { expirationType, expirationTimer: expireTimer } = expireUpdate;
  if (flags === EXPIRATION_TIMER_UPDATE) {
    const source = message.get('source') ?? '';
    message.set({ expirationTimerUpdate: { expirationType, expireTimer, source } });
  }
  // The notices of groups get their timers elsewhere, when they are stored.
  if (convo.isClosedGroup() && message.isControlMessage()) return message;
  message.set({ expirationType, expireTimer });
  adoptSwarmExpiry(convo, message, expireUpdate);
  return message;
}

/**
 * Makes a received message disappear here when the swarm deletes it. Only if its timer is already running:
 * another device of ours has read it, or it is a delete-after-send message.
 */
function adoptSwarmExpiry(
  convo: ConversationModel,
  message: MessageModel,
  { expirationType, expirationTimer, messageExpirationFromRetrieve: swarmExpiry }: ExpireUpdate,
): void {
  if (expirationTimer <= 0 || !swarmExpiry || swarmExpiry <= 0) return;
  const isReadElsewhere =
    expirationType === 'deleteAfterRead' &&
    convo.isPrivate() &&
    message.isIncoming() &&
    !message.isUnread();
  if (!isReadElsewhere && expirationType !== 'deleteAfterSend') return;
  const timerMs = expirationTimer * DURATION.SECONDS;
  // The swarm's expiry may be too early: a dishonest node may return any time, and messages about calls are
  // stored for only five minutes. So also calculate the earliest possible expiry: the timer can't have
  // started before the message was sent.
  const sentAt = message.get('serverTimestamp') ?? message.getSentAt() ?? 0;
  const earliest = sentAt + timerMs;
  const latest = readLatestTime() + timerMs;
  const isCutOff = isReadElsewhere && isEndOfStorage(message, swarmExpiry);
  const expiresAt = isCutOff ? latest : Math.min(Math.max(swarmExpiry, earliest), latest);
  message.setMessageExpirationStartTimestamp(expiresAt - timerMs);
  message.setExpiresAt(expiresAt);
  if (isReadElsewhere && swarmExpiry > latest) {
    UpdateMsgExpirySwarm.queueNewJobIfNeeded([message.id]).catch(error => {
      log.warn('shortening the expiry of a read message in the swarm failed:', error);
    });
  }
}
