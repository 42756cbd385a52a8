import { AbortError, retry } from '../util/retry';
import { watchForOutage } from './onions/network_status';

/**
 * Like `retry`, but gives up after the first failure if there is no network, so that the user soon sees the
 * error.
 */
export function retryWhileOnline<T>(
  attempt: () => Promise<T>,
  options: Parameters<typeof retry>[1],
): Promise<T> {
  return retry(async () => {
    const isNetworkGone = watchForOutage();
    try {
      return await attempt();
    } catch (error) {
      if (error instanceof AbortError || !isNetworkGone()) throw error;
      throw new AbortError(error as Error);
    }
  }, options);
}
