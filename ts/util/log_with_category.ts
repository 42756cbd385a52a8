/*
 * Writes a debug line that starts with its category, if enabled.
 */
import { log } from './logger';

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
