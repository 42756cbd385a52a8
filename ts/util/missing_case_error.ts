import { toPlainText } from './describe_error';

/** Returns the error instead of throwing it, so that the compiler sees a `throw` in the caller. */
export function missingCaseError(value: unknown): TypeError {
  return new TypeError(`Unhandled case: ${toPlainText(value)}`);
}
