/** Decides which messages are fetched again, because they could not be opened or stored. */
import { createOrUpdateItem, removeItemById } from '../../../data/items';
import { log } from '../../../util/logger';
import type { BaseDecodedEnvelope } from '../envelopes';
import { isUnstored } from './unstored';

/** Without this limit, a message that fails each time would be fetched for ever. */
const MOST_ATTEMPTS = 10;

/**
 * `canStore` writes an item of this size to find out whether the database is full. Normal messages are
 * smaller.
 */
const TRIAL_SIZE = 50_000;
const TRIAL_ITEM = 'trialOfStoring';

const attempts = new Map<string, number>();

/**
 * Returns the messages that could not be stored and have to be fetched again. Call this once after each poll,
 * because it counts the failed attempts. `place` identifies the room, inbox or swarm.
 */
export async function findMissing<Envelope extends BaseDecodedEnvelope>(
  envelopes: Envelope[],
  place: string,
): Promise<Envelope[]> {
  const unstored = envelopes.filter(isUnstored);
  // If the disk is full or the database is locked, the messages are not the cause, so don't count this
  // attempt.
  if (unstored.length === 0 || !(await canStore())) return unstored;
  return unstored.filter(({ serverId, messageHash }) =>
    countFailure(`${place} ${serverId ?? messageHash}`),
  );
}

/**
 * Counts a failed attempt to open or store a message. Returns false if the message has failed too often to be
 * fetched again.
 */
export function countFailure(message: string): boolean {
  const count = (attempts.get(message) ?? 0) + 1;
  attempts.set(message, count);
  log.warn(`attempt ${count} to open and store ${message} has failed`);
  return count < MOST_ATTEMPTS;
}

/** Returns false if the database is full or locked. */
export async function canStore(): Promise<boolean> {
  try {
    await createOrUpdateItem({ id: TRIAL_ITEM, value: '.'.repeat(TRIAL_SIZE) });
    await removeItemById(TRIAL_ITEM);
    return true;
  } catch (error) {
    log.warn('the database cannot store messages:', error);
    return false;
  }
}
