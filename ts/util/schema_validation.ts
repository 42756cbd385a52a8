/** Validates what servers answer and what was stored. Schemas are built with the same `z`. */
import { z } from 'zod';
import { isDebugMode } from './env_vars';

// the pages' content policy forbids code made at run time
z.config({ jitless: true });

export function safeParseWithSchema<Schema extends z.ZodType>(
  schema: Schema,
  data: unknown,
): z.ZodSafeParseResult<z.output<Schema>> {
  // values of servers stand in an issue, and so in the log, only while somebody debugs
  return schema.safeParse(data, { reportInput: isDebugMode() });
}

export { z };
