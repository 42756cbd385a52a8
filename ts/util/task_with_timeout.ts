import { DURATION } from './constants';
import { log } from './logger';
import { raceAgainstTime } from './promise';

const DEFAULT_TIMEOUT = 3 * DURATION.MINUTES;

/**
 * Rejects if the task takes too long, so that it does not block a queue for ever. The task itself goes on.
 */
export function createTaskWithTimeout<T>(
  task: () => T | Promise<T>,
  id?: string,
  givenTimeout?: number,
): () => Promise<T> {
  // Creating the error is fast. Only reading its `stack` is slow, and happens after a time-out only.
  const creation = new Error('created here');

  return () =>
    raceAgainstTime((async () => task())(), givenTimeout || DEFAULT_TIMEOUT, () => {
      const message = `${id ?? ''} task did not complete in time. Calling stack: ${creation.stack}`;
      log.error(message);
      return new Error(message);
    });
}
