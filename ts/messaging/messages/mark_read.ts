import { READ_MESSAGE_STATE } from '../../shared/message_records';
import { startCountdown } from '../disappearing/countdowns';
import { changeToDisappearingConversationMode } from '../disappearing/rules';
import type { MessageModel } from './message';

/**
 * Marks a message as read, without saving it. Returns true if this has started the timer of a disappearing
 * message. Its copy in our swarm then has to expire at the same time.
 */
export function markMessageReadNoCommit(message: MessageModel, readAt: number): boolean {
  if (!message.isUnread()) return false;
  message.set({ unread: READ_MESSAGE_STATE.read });
  return startsWithReading(message) && startCountdown(message, 'deleteAfterRead', readAt);
}

function startsWithReading(message: MessageModel): boolean {
  const conversation = message.getConversation();
  const type = message.getExpirationType();
  if (!conversation?.isPrivate() || conversation.isMe() || !type) return false;
  if (!message.isIncoming() || message.getExpirationStartTimestamp()) return false;
  const timer = message.getExpireTimerSeconds();
  return changeToDisappearingConversationMode(conversation, type, timer) === 'deleteAfterRead';
}
