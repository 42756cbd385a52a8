/**
 * Limits how many messages a node returns at once. On a slow connection, a long answer would take longer than
 * we wait, so that a backlog could never be retrieved. After each long answer, a shorter one is requested.
 */
import { isConnectionSlow } from '../connection_speed';
import { networkTimings } from '../network_timings';

const SMALLEST_PART = 1 / 4096;

/** The fraction of the longest possible answer that we request. */
let part = 1;

/**
 * Reduces a namespace's share of an answer, so that the answer arrives in time. Shares are negative: −3 means
 * a third.
 */
export function limitToConnection(maxSize: number): number {
  return maxSize / part;
}

/** Runs a request for messages, and adjusts the length of later answers to how long it takes. */
export async function measureConnection<Answer>(request: () => Promise<Answer>): Promise<Answer> {
  const start = performance.now();
  const countTimeouts = () => (performance.now() - start) / networkTimings.retrieveTimeout;
  try {
    const answer = await request();
    if (!isConnectionSlow() || countTimeouts() < 1 / 8) part = Math.min(part * 2, 1);
    else if (countTimeouts() > 1) part = Math.max(part / 4, SMALLEST_PART);
    return answer;
  } catch (error) {
    if (countTimeouts() > 0.9) part = Math.max(part / 16, SMALLEST_PART);
    throw error;
  }
}
