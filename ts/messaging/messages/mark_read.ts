import { READ_MESSAGE_STATE } from '../../shared/message_records';
import {
  changeToDisappearingConversationMode,
  setExpirationStartTimestamp,
} from '../disappearing/rules';
import type { MessageModel } from './message';

/**
 * Marks a message as read. Returns true if that has started its timer: its copy in our swarm then has to
 * expire at the same time. The caller must commit the message.
 */
export function markMessageReadNoCommit(message: MessageModel, readAt: number): boolean {
  if (!message.isUnread()) return false;
  message.set({ unread: READ_MESSAGE_STATE.read });
  const startedAt = startCountdown(message, readAt);
  if (startedAt === undefined) return false;
  message.setMessageExpirationStartTimestamp(startedAt);
  message.setExpiresAt(startedAt + message.getExpireTimerSeconds() * 1000);
  return true;
}

function startCountdown(message: MessageModel, readAt: number): number | undefined {
  const conversation = message.getConversation();
  const type = message.getExpirationType();
  if (!conversation?.isPrivate() || conversation.isMe() || !type) return undefined;
  if (!message.isIncoming() || message.getExpirationStartTimestamp()) return undefined;
  const timer = message.getExpireTimerSeconds();
  const mode = changeToDisappearingConversationMode(conversation, type, timer);
  return mode === 'deleteAfterRead'
    ? setExpirationStartTimestamp(mode, readAt, message.id)
    : undefined;
}
