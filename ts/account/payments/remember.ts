import { Storage } from '../../data/storage';
import { log } from '../../util/logger';

/** For what only stands in when a server does not answer: nothing else fails when it can't be written. */
export async function remember(item: string, value: unknown): Promise<void> {
  if (Storage.get(item) === value) return;
  await Storage.put(item, value).catch(error => log.error(`[payments] ${item} not kept`, error));
}
