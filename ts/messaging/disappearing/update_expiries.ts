import { expireMessagesOnSnode } from '../../network/storage/expire_request';
import { READ_MESSAGE_STATE } from '../../shared/message_records';
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { commitStoredMessages, type MessageModel } from '../messages/message';

/**
 * What we have read and counts down ends on our swarm at the same time, and so on our other devices.
 * Throws when the swarm has not answered for all of them; what it did answer is stored.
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
    log.debug('updateMessageExpiriesOnSwarm: no message counts down on the swarm');
    return;
  }
  const answers = await expireMessagesOnSnode(changes, { shortenOrExtend: 'shorten' });
  const expiries = new Map(answers.map(answer => [answer.messageHash, answer.updatedExpiryMs]));
  const changed = messages.filter(message =>
    takeOverExpiry(message, expiries.get(message.getMessageHash() ?? '')),
  );
  if (changed.length > 0) await commitStoredMessages(changed);
  if (changes.some(({ messageHash }) => !expiries.has(messageHash))) {
    throw new Error('the swarm has not answered for all messages');
  }
}

/** In memory, and with it that somebody has read the message. Tells whether that has changed anything. */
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
