import { log } from '../../util/logger';

/** For what the messenger can do without: the log hears of a failure, and everything else goes on. */
export async function attempt(what: string, run: () => unknown): Promise<void> {
  try {
    await run();
  } catch (error) {
    log.error(`the start goes on without this: ${what}`, error);
  }
}
