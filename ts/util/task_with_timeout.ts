import { DURATION } from './constants';
import { log } from './logger';
import { raceAgainstTime } from './promise';

const DEFAULT_TIMEOUT = 3 * DURATION.MINUTES;

/** So that one stuck job cannot hold a queue for ever. The late task itself is not stopped. */
export function createTaskWithTimeout<T>(
  task: () => T | Promise<T>,
  id?: string,
  givenTimeout?: number,
): () => Promise<T> {
  // its stack is only written out when somebody reads it, which is slow
  const creation = new Error('created here');

  return () =>
    raceAgainstTime((async () => task())(), givenTimeout || DEFAULT_TIMEOUT, () => {
      const message = `${id ?? ''} task did not complete in time. Calling stack: ${creation.stack}`;
      log.error(message);
      return new Error(message);
    });
}
