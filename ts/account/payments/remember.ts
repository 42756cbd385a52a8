import { Storage } from '../../data/storage';
import { log } from '../../util/logger';

/**
 * Stores a value from a server, for later use when the server does not answer. If storing it fails, only logs
 * the error.
 */
export async function remember(item: string, value: unknown): Promise<void> {
  if (Storage.get(item) === value) return;
  await Storage.put(item, value).catch(error =>
    log.error(`[payments] could not cache ${item}`, error),
  );
}
