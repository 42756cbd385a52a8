/**
 * Keeps track of work for received messages that has not ended yet, such as storing them. Polls do not wait
 * for it. Deletions do, for example, because they have to find their message in the database.
 */
import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';
import { timeout } from '../../util/promise';

/** Longer than the longest job of a conversation. Work that hangs is ignored after this time. */
const LONGEST_WORK = 5 * DURATION.MINUTES;

const unfinished = new Set<Promise<unknown>>();

export function trackReceiving(work: Promise<unknown>): void {
  const end = timeout(work, LONGEST_WORK)
    .catch(error => log.warn('trackReceiving: work for a received message failed:', error))
    .finally(() => unfinished.delete(end));
  unfinished.add(end);
}

/** Resolves when all work that was started before this call has ended, successfully or not. */
export async function waitForReceiving(): Promise<void> {
  await Promise.all(unfinished);
}

/** Runs `work` once all messages that have arrived before are stored, because it may need one of them. */
export function runAfterReceiving(work: () => Promise<unknown>): void {
  trackReceiving(waitForReceiving().then(work));
}
