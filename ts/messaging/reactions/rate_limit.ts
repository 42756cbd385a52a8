import { DURATION } from '../../util/constants';
import { log } from '../../util/logger';

const MOST_REACTIONS = 20;
const WINDOW = DURATION.MINUTES;

/** By the page's own clock, which nobody can set back. */
const acceptedAt: number[] = [];

/** True when this reaction has to be refused. Else it counts. */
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
