/** Converts any caught value and its cause to a text for the log. */
export const Errors = { toString: formatError };

function formatError(error: unknown): string {
  return describe(error) + describeCause(error);
}

function describe(error: unknown): string {
  if (error instanceof Error && error.stack) return error.stack;
  return hasMember(error, 'message') ? toPlainText(error.message) : toPlainText(error);
}

/**
 * Describes the cause of an error. Leaves out the cause of the cause, which would repeat most of the stack.
 */
function describeCause(error: unknown): string {
  return hasMember(error, 'cause') ? `\nCaused by: ${toPlainText(error.cause)}` : '';
}

function hasMember<Name extends string>(
  value: unknown,
  name: Name,
): value is Record<Name, unknown> {
  return typeof value === 'object' && value !== null && name in value;
}

/**
 * Converts any value to a text. Unlike `String(value)`, it never throws, not even for objects without a
 * prototype.
 */
export function toPlainText(value: unknown): string {
  try {
    return String(value);
  } catch {
    return Object.prototype.toString.call(value);
  }
}
