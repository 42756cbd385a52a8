/** Validates answers of servers and stored data. Import `z` from here to build schemas. */
import { z } from 'zod';
import { isDebugMode } from './env_vars';

// Don't let the library generate code, which the content security policy of pages forbids.
z.config({ jitless: true });

export function safeParseWithSchema<Schema extends z.ZodType>(
  schema: Schema,
  data: unknown,
): z.ZodSafeParseResult<z.output<Schema>> {
  // Report rejected values only in debug mode, because they end up in the log.
  return schema.safeParse(data, { reportInput: isDebugMode() });
}

export { z };
