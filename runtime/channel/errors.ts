/** Sends errors between main process and page with their class, `code` and message. */

type ErrorClass = { prototype: Error };

type PackedError = {
  name: string;
  message: string;
  stack?: string;
  cause?: Error;
  /** The error's own properties with simple values, such as `code`. */
  details: Record<string, unknown>;
};

const classes = new Map<string, ErrorClass>(
  Object.entries({ EvalError, RangeError, ReferenceError, SyntaxError, TypeError, URIError }),
);

/**
 * Registers an application's own error classes, so that `instanceof` also works on the other side of the
 * channel. Call it on both sides with the same names.
 */
export function registerErrors(errorClasses: Record<string, ErrorClass>): void {
  for (const [name, errorClass] of Object.entries(errorClasses)) classes.set(name, errorClass);
}

/** A call fails with this error if the page has closed or was reloaded. */
export class PageGoneError extends Error {
  override name = 'PageGoneError';
  code = 'PAGE_GONE';
}

/** A call fails with this error if there is no handler for its name. */
export class UnknownChannelError extends Error {
  override name = 'UnknownChannelError';
  code = 'UNKNOWN_CHANNEL';
}

registerErrors({ PageGoneError, UnknownChannelError });

export function packError(error: Error): PackedError {
  const details: Record<string, unknown> = {};
  // Read `code` even if it is not the error's own property: a DOMException inherits it.
  for (const key of new Set([...Object.keys(error), 'code'])) {
    const value = (error as unknown as Record<string, unknown>)[key];
    if (['string', 'number', 'boolean'].includes(typeof value)) details[key] = value;
  }
  const { message, stack, cause } = error;
  const packed: PackedError = { name: findClassName(error), message, stack, details };
  if (cause instanceof Error) packed.cause = cause;
  return packed;
}

export function unpackError({ name, message, stack, cause, details }: PackedError): Error {
  const error = new Error(message, cause && { cause });
  const errorClass = classes.get(name);
  if (errorClass) Object.setPrototypeOf(error, errorClass.prototype);
  if (error.name !== name) define(error, 'name', name);
  define(error, 'stack', stack);
  return Object.assign(error, details);
}

/**
 * Returns the name under which the error's class is registered, or `error.name` if it isn't registered.
 * Registered classes are found by their prototype, because a bundler may change `error.name`.
 */
function findClassName(error: Error): string {
  for (const [name, errorClass] of classes) {
    if (Object.getPrototypeOf(error) === errorClass.prototype) return name;
  }
  return error.name;
}

function define(error: Error, member: string, value: unknown): void {
  Object.defineProperty(error, member, { value, writable: true, configurable: true });
}
