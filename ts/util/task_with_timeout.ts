import { DURATION } from './constants';
import { log } from './logger';
import { raceAgainstTime } from './promise';

const DEFAULT_TIMEOUT = 3 * DURATION.MINUTES;

/**
 * Returns a function that runs the task, but rejects if it takes too long, so that it never blocks a queue.
 * The task itself continues.
 */
export function createTaskWithTimeout<T>(
  task: () => T | Promise<T>,
  id?: string,
  givenTimeout?: number,
): () => Promise<T> {
  // Keep the call stack for the log. This is cheap, because the stack becomes a text only if `stack` is read,
  // after a time-out.
  const creation = new Error('created here');

  return () =>
    raceAgainstTime((async () => task())(), givenTimeout || DEFAULT_TIMEOUT, () => {
      const message = `${id ?? ''} task did not complete in time. Calling stack: ${creation.stack}`;
      log.error(message);
      return new Error(message);
    });
}
