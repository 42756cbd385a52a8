import { timeoutWithAbort } from '../util/promise';
import { networkTimings } from './network_timings';

/**
 * Runs a request while the user waits for its result. Rejects after `timeoutMs`. After an error, aborts what
 * is still running, so that no new attempt starts after the user has seen the error.
 */
export async function runWithPatience<T>(
  request: (signal: AbortSignal) => Promise<T>,
  timeoutMs = networkTimings.actionPatience,
): Promise<T> {
  const controller = new AbortController();
  try {
    return await timeoutWithAbort(request(controller.signal), timeoutMs, controller);
  } finally {
    controller.abort();
  }
}
