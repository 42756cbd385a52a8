import { log } from '../../util/logger';

/**
 * Runs a step without which the application can still be used. If it fails, logs the error instead of
 * throwing it. `what` is an infinitive such as "load the groups".
 */
export async function attempt(what: string, run: () => unknown): Promise<void> {
  try {
    await run();
  } catch (error) {
    log.error(`could not ${what}:`, error);
  }
}
