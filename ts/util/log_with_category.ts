import { log } from './logger';

/** For the lines of one topic, which a debug flag turns on. */
export function logDebugWithCat(
  category: string,
  message: string,
  isEnabled: boolean,
  ...args: unknown[]
): void {
  if (isEnabled) {
    log.debug(`${category} ${message}`, ...args);
  }
}
