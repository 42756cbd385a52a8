import { log } from '../util/logger';
import { safeParseWithSchema, z } from '../util/schema_validation';
import { Storage } from './storage';

/** Returns a list that is stored as a setting, or an empty list if the stored value is invalid. */
export function readStoredList<Entry extends z.ZodType>(id: string, entry: Entry) {
  const parsed = safeParseWithSchema(z.array(entry), Storage.get(id, []));
  if (!parsed.success) log.error(`failed to parse ${id}`, parsed.error);
  return parsed.data ?? [];
}
