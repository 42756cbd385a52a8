import { Storage } from '../../data/storage';
import { log } from '../../util/logger';

/** Caches a server's value for when the server does not answer. A failed write is only logged. */
export async function remember(item: string, value: unknown): Promise<void> {
  if (Storage.get(item) === value) return;
  await Storage.put(item, value).catch(error =>
    log.error(`[payments] could not cache ${item}`, error),
  );
}
