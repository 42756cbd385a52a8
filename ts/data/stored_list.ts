/** Small lists that are kept as an item among the settings. */
import { log } from '../util/logger';
import { safeParseWithSchema, z } from '../util/schema_validation';
import { Storage } from './storage';

/** One that cannot be read counts as empty, and the next change replaces it. */
export function readStoredList<Entry extends z.ZodType>(id: string, entry: Entry) {
  const parsed = safeParseWithSchema(z.array(entry), Storage.get(id, []));
  if (!parsed.success) log.error(`failed to parse ${id}`, parsed.error);
  return parsed.data ?? [];
}
