import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';

const MOST_REACTIONS = 20;
const WINDOW = DURATION.MINUTES;

/** Times of `performance.now()`, since the computer's clock can be changed. */
const acceptedAt: number[] = [];

/**
 * Returns true if the user has already sent too many reactions within a minute. Otherwise counts the new one.
 */
export function hitRateLimit(): boolean {
  const now = performance.now();
  if (acceptedAt.length >= MOST_REACTIONS) {
    if (now - acceptedAt[0] < WINDOW) {
      log.warn(`Only ${MOST_REACTIONS} reactions are allowed per minute`);
      return true;
    }
    acceptedAt.shift();
  }
  acceptedAt.push(now);
  return false;
}
