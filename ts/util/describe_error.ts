/** Any caught value as one text for the log, with its cause. */
export const Errors = { toString: formatError };

function formatError(error: unknown): string {
  return describe(error) + describeCause(error);
}

function describe(error: unknown): string {
  if (error instanceof Error && error.stack) return error.stack;
  return hasMember(error, 'message') ? toPlainText(error.message) : toPlainText(error);
}

/** One level only: the cause of a cause would repeat most of the stack. */
function describeCause(error: unknown): string {
  return hasMember(error, 'cause') ? `\nCaused by: ${toPlainText(error.cause)}` : '';
}

function hasMember<Name extends string>(
  value: unknown,
  name: Name,
): value is Record<Name, unknown> {
  return typeof value === 'object' && value !== null && name in value;
}

/** Some objects refuse to become a text (those without a prototype, for one). */
export function toPlainText(value: unknown): string {
  try {
    return String(value);
  } catch {
    return Object.prototype.toString.call(value);
  }
}
