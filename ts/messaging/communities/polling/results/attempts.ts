/**
 * Decides which messages of community servers are fetched again, because they could not be opened or stored.
 */
import { log } from '../../../../util/logger';
import type { BaseDecodedEnvelope } from '../../../receiving/envelopes';
import { isUnstored } from '../../../receiving/store_message/unstored';

/** A message that fails each time must not be fetched for ever. */
const MOST_ATTEMPTS = 10;

const attempts = new Map<string, number>();

/**
 * Returns true if a message could not be stored and has to be fetched again. Call this once for each attempt.
 * `place` identifies the message among those of all servers.
 */
export function hasToComeAgain(envelope: BaseDecodedEnvelope, place: string): boolean {
  return isUnstored(envelope) && countFailure(place);
}

/** Counts a failed attempt. Returns false if the message has failed too often to be fetched again. */
export function countFailure(place: string): boolean {
  const count = (attempts.get(place) ?? 0) + 1;
  attempts.set(place, count);
  log.warn(`attempt ${count} to open and store ${place} has failed`);
  return count < MOST_ATTEMPTS;
}
