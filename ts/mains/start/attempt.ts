import { log } from '../../util/logger';

/**
 * Runs a step without which the application can still be used, and only logs its errors. `what` completes the
 * sentence "could not …".
 */
export async function attempt(what: string, run: () => unknown): Promise<void> {
  try {
    await run();
  } catch (error) {
    log.error(`could not ${what}:`, error);
  }
}
