import { AbortError, retry } from '../util/retry';
import { watchForOutage } from './onions/network_status';

/**
 * Like `retry`, but makes no further attempt while there is no network, so that the user soon sees the
 * failure.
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
