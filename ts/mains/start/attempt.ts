import { log } from '../../util/logger';

/** Runs an optional step of the start. Logs errors instead of throwing them. */
export async function attempt(what: string, run: () => unknown): Promise<void> {
  try {
    await run();
  } catch (error) {
    log.error(`starting without this step, which failed: ${what}`, error);
  }
}
