/** Starts the countdown of messages that disappear. Changes them in memory: the caller commits. */
import { PubKey } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import type { MessageModel } from '../messages/message';
import { changeToDisappearingConversationMode, setExpirationStartTimestamp } from './rules';

/** Our own messages count from the moment at which the swarm has them, whatever their mode. */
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
  const startedAt = setExpirationStartTimestamp(mode, effectivelyStoredAtMs, message.id);
  if (!startedAt) return;
  message.setMessageExpirationStartTimestamp(startedAt);
  message.setExpiresAt(startedAt + timer * DURATION.SECONDS);
}
