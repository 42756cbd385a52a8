import { toPlainText } from './describe_error';

/** Returned, not thrown, so that the compiler sees the `throw` in the branch that needs it. */
export function missingCaseError(value: unknown): TypeError {
  return new TypeError(`Unhandled case: ${toPlainText(value)}`);
}
