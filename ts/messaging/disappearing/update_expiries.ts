import { expireMessagesOnSnode } from '../../network/storage/expire_request';
import { READ_MESSAGE_STATE } from '../../shared/message_records';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { commitStoredMessages, type MessageModel } from '../messages/message';

/**
 * Makes our swarm delete read messages at the end of their timers, so that they disappear at the same time on
 * our other devices. Saves the expiries that the swarm has confirmed, and throws if some are missing.
 */
export async function updateMessageExpiriesOnSwarm(messages: MessageModel[]): Promise<void> {
  const changes = messages.flatMap(message => {
    const messageHash = message.getMessageHash();
    const readAt = message.getExpirationStartTimestamp();
    const expireTimerMs = message.getExpireTimerSeconds() * DURATION.SECONDS;
    const isCounting = messageHash && readAt && readAt > 0 && expireTimerMs > 0;
    const endsAfterReading =
      message.isIncoming() && message.getExpirationType() === 'deleteAfterRead';
    return isCounting && endsAfterReading ? [{ messageHash, expireTimerMs, readAt }] : [];
  });
  if (changes.length === 0) {
    log.debug('updateMessageExpiriesOnSwarm: no message with a running timer');
    return;
  }
  const answers = await expireMessagesOnSnode(changes, { shortenOrExtend: 'shorten' });
  const expiries = new Map(answers.map(answer => [answer.messageHash, answer.updatedExpiryMs]));
  const changed = messages.filter(message =>
    takeOverExpiry(message, expiries.get(message.getMessageHash() ?? '')),
  );
  if (changed.length > 0) await commitStoredMessages(changed);
  if (changes.some(({ messageHash }) => !expiries.has(messageHash))) {
    throw new Error('the swarm has not confirmed the expiry of all messages');
  }
}

/**
 * Sets the expiry and marks the message as read. Returns true if something has changed. The caller then has
 * to save the message.
 */
export function takeOverExpiry(message: MessageModel, expiresAt: number | undefined): boolean {
  const timer = message.getExpireTimerSeconds();
  if (!expiresAt || !timer) return false;
  const startedAt = expiresAt - timer * DURATION.SECONDS;
  const isKnown =
    expiresAt === message.getExpiresAt() && startedAt === message.getExpirationStartTimestamp();
  if (isKnown) return false;
  message.set({
    expires_at: expiresAt,
    expirationStartTimestamp: startedAt,
    unread: READ_MESSAGE_STATE.read,
  });
  return true;
}
