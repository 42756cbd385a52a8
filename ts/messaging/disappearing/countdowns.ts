import { PubKey } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import type { MessageModel } from '../messages/message';
import { changeToDisappearingConversationMode, setExpirationStartTimestamp } from './rules';

/**
 * Starts the timer of a disappearing message that we have sent. It counts from the moment when the swarm
 * stored the message, in every mode. The caller must commit the message.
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
  const startedAt = setExpirationStartTimestamp(mode, effectivelyStoredAtMs, message.id);
  if (!startedAt) return;
  message.setMessageExpirationStartTimestamp(startedAt);
  message.setExpiresAt(startedAt + timer * DURATION.SECONDS);
}
