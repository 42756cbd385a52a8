import { log } from '../../util/logger';
import { AbortError, retry } from '../../util/retry';
import { SeedNodeAPI } from '../seed_node/seed_node_api';

const RETRIES = 3;

/** What is final for one node need not be for the next, so each failure is followed by another attempt. */
export function tryOnSeveralNodes<T>(what: string, attempt: () => Promise<T>): Promise<T> {
  const attemptOnce = async () => {
    try {
      return await attempt();
    } catch (error) {
      throw error instanceof AbortError ? error.originalError : error;
    }
  };
  return retry(attemptOnce, {
    retries: RETRIES,
    minTimeout: SeedNodeAPI.getMinTimeout(),
    onFailedAttempt: ({ error, attemptNumber, retriesLeft }) =>
      log.warn(
        `${what} attempt #${attemptNumber} failed. ${retriesLeft} retries left... Error: ${error.message}`,
      ),
  });
}
