/**
 * Decides which messages of community servers are fetched again, because they could not be opened or stored.
 */
import { log } from '../../../../util/logger';
import type { TolvanDecodedEnvelope } from '../../../receiving/envelopes';
import { canStore } from '../../../receiving/store_message/can_store';
import { isUnstored } from '../../../receiving/store_message/unstored';

/** After this many failures a message is given up, so that it is not fetched for ever. */
const MOST_ATTEMPTS = 10;

const attempts = new Map<string, number>();

/**
 * Returns the server ids of the messages that could not be stored and have to be fetched again. Call this
 * once after each poll, because it counts the failed attempts. `place` identifies the room or inbox.
 */
export async function findMissing(
  envelopes: TolvanDecodedEnvelope[],
  place: string,
): Promise<number[]> {
  const unstored = envelopes.filter(isUnstored).map(({ serverId }) => serverId);
  // If the disk is full or the database is locked, the messages are not the cause, so don't count this
  // attempt.
  if (unstored.length === 0 || !(await canStore())) return unstored;
  return unstored.filter(id => countFailure(`${place} ${id}`));
}

/**
 * Counts a failed attempt to open, store or delete a message. Returns false if it has failed too often to be
 * tried again.
 */
export function countFailure(message: string): boolean {
  const count = (attempts.get(message) ?? 0) + 1;
  attempts.set(message, count);
  log.warn(`attempt ${count} to handle ${message} has failed`);
  return count < MOST_ATTEMPTS;
}
