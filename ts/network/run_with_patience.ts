import { timeoutWithAbort } from '../util/promise';
import { networkTimings } from './network_timings';

/**
 * Runs a request while the user waits for its result. Aborts it after `actionPatience` and rejects, so that
 * no new attempt starts after the user has seen the error.
 */
export function runWithPatience<T>(request: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const controller = new AbortController();
  return timeoutWithAbort(request(controller.signal), networkTimings.actionPatience, controller);
}
