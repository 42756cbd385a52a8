/**
 * What received messages have led to. Nobody holds up the polls for it, but some need its end: a
 * message counts as received only then, and a deletion would not find a message that is still to be
 * stored.
 */
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { timeout } from '../../util/promise';

/** Longer than the longest job of a conversation. Work that hangs must not hold up the rest for ever. */
const LONGEST_WORK = 5 * DURATION.MINUTES;

const unfinished = new Set<Promise<unknown>>();

export function followUp(work: Promise<unknown>): void {
  const end = timeout(work, LONGEST_WORK)
    .catch(error => log.warn('what a received message led to has failed:', error))
    .finally(() => unfinished.delete(end));
  unfinished.add(end);
}

/** Of all that began before now, however it ends. */
export async function waitForFollowUps(): Promise<void> {
  await Promise.all(unfinished);
}

/** For what is about messages that may have come just before. */
export function runAfterFollowUps(work: () => Promise<unknown>): void {
  followUp(waitForFollowUps().then(work));
}
