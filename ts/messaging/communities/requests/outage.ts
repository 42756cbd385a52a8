import { wasRefused } from '../../../network/network_errors';
import { networkTimings } from '../../../network/network_timings';
import { retryWhileOnline } from '../../../network/retry_while_online';
import { DURATION } from '../../../util/constants';
import { AbortError } from '../../../util/retry';

/** With growing pauses. */
const RETRIES = 4;
/** Whoever waits for a server that hangs has waited long enough already. */
const PATIENCE = 15 * DURATION.SECONDS;

/**
 * A server that starts anew is back within seconds, and no other has the room. So what people write is
 * asked for once more than the network tries by itself, unless the server has refused it or there is no network.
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
