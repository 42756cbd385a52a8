import { wasRefused } from '../../../network/network_errors';
import { networkTimings } from '../../../network/network_timings';
import { retryWhileOnline } from '../../../network/retry_while_online';
import { DURATION } from '../../../util/constants';
import { AbortError } from '../../../util/retry';

/** How often a failed request is repeated. Each pause is longer than the one before. */
const RETRIES = 4;
/** No retry after this time. If the server hangs, the user has already waited long enough. */
const PATIENCE = 15 * DURATION.SECONDS;

/**
 * Repeats a failed request, because the server may be restarting, which takes only seconds. Doesn't repeat it
 * if the server has refused it or there is no network.
 */
export function waitOutOutage<T>(request: () => Promise<T>): Promise<T> {
  const start = performance.now();
  const tryOnce = async () => {
    try {
      return await request();
    } catch (error) {
      const isFinal = wasRefused(error as Error) || performance.now() - start > PATIENCE;
      throw isFinal ? new AbortError(error as Error) : error;
    }
  };
  return retryWhileOnline(tryOnce, {
    name: 'community request',
    retries: RETRIES,
    minTimeout: networkTimings.serverOutagePause,
  });
}
