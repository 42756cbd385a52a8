import type { DisappearingMode } from '../../shared/config_records';
import { PubKey } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import type { MessageModel } from '../messages/message';
import { changeToDisappearingConversationMode, setExpirationStartTimestamp } from './rules';

/**
 * Starts the timer of a disappearing message. `startsAt` counts as now if it is in the future. Returns false
 * if `mode` is "off". The caller must save the message.
 */
export function startCountdown(
  message: MessageModel,
  mode: DisappearingMode,
  startsAt: number,
): boolean {
  const startedAt = setExpirationStartTimestamp(mode, startsAt, message.id);
  if (!startedAt) return false;
  setStartOfCountdown(message, startedAt);
  return true;
}

/** Sets when the timer was started, and so when the message expires. The caller must save the message. */
export function setStartOfCountdown(message: MessageModel, startedAt: number): void {
  message.setMessageExpirationStartTimestamp(startedAt);
  message.setExpiresAt(startedAt + message.getExpireTimerSeconds() * DURATION.SECONDS);
}

/**
 * Starts the timer of a disappearing message that we have sent. It counts from the moment when the swarm
 * stored the message, even for delete-after-read messages. The caller must save the message.
 */
export function checkForExpiringOutgoingMessage({
  message,
  effectivelyStoredAtMs,
}: {
  message: MessageModel;
  effectivelyStoredAtMs: number;
}): void {
  const convo = message.getConversation();
  const type = message.getExpirationType();
  const timer = message.getExpireTimerSeconds();
  if (!convo || !type || timer <= 0 || message.getExpirationStartTimestamp()) return;
  const isLegacyGroup = convo.isClosedGroup() && !PubKey.is03Pubkey(convo.id);
  if (isLegacyGroup && message.isControlMessage()) return;
  const mode = changeToDisappearingConversationMode(convo, type, timer);
  startCountdown(message, mode, effectivelyStoredAtMs);
}
