/** Finds disappearing messages. */
import type { StoredMessage } from '../../../shared/sql_operations';
import { findMessages } from './find_messages';

export function getExpiredMessages(nowMs: number): StoredMessage[] {
  return findMessages('WHERE expires_at <= $nowMs ORDER BY expires_at ASC', { nowMs });
}

/** Returns the message that expires first. It may have expired already. */
export function getNextExpiringMessage(): StoredMessage[] {
  return findMessages('WHERE expires_at > 0 ORDER BY expires_at ASC LIMIT 1', {});
}

/** Returns sent messages whose timer has not started. */
export function getOutgoingWithoutExpiresAt(): StoredMessage[] {
  return findMessages(`WHERE expireTimer > 0 AND expires_at IS NULL AND type = 'outgoing'`, {});
}
