import { expireMessagesOnSnode } from '../../network/storage/expire_request';
import { NetworkTime } from '../../network/storage/network_time';
import { READ_MESSAGE_STATE } from '../../shared/message_records';
import { DURATION, TTL_DEFAULT } from '../../util/constants';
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
 * Takes over the expiry that our swarm has returned, and marks the message as read. Returns true if something
 * has changed. The caller then has to save the message.
 */
export function takeOverExpiry(message: MessageModel, swarmExpiry: number | undefined): boolean {
  const timerMs = message.getExpireTimerSeconds() * DURATION.SECONDS;
  if (!swarmExpiry || !timerMs) return false;
  const isCutOff = isEndOfStorage(message, swarmExpiry);
  if (isCutOff && message.getExpirationStartTimestamp()) return false;
  // Another device has read the message, but nobody can tell when. So start the timer now.
  const expiresAt = isCutOff ? NetworkTime.now() + timerMs : swarmExpiry;
  const startedAt = expiresAt - timerMs;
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

/** The date of a message may differ this much from the time when the swarm stored it. */
const TOLERANCE = 2 * DURATION.MINUTES;

/**
 * Returns true if the swarm deletes a delete-after-read message at this time only because it stores no message
 * for longer. An earlier expiry comes from the device on which we have read the message.
 */
export function isEndOfStorage(message: MessageModel, swarmExpiry: number): boolean {
  const storedAt =
    message.get('arrivedLateAt') ?? message.get('serverTimestamp') ?? message.getSentAt() ?? 0;
  // The entry of a missed call has the hash of the call's message.
  const isCall = Boolean(message.get('callNotificationType'));
  const longest = isCall ? TTL_DEFAULT.CALL_MESSAGE : TTL_DEFAULT.CONTENT_MESSAGE;
  return swarmExpiry >= storedAt + longest - TOLERANCE;
}
