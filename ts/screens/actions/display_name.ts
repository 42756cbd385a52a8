import { EmptyDisplayNameError } from '../../util/errors';
import { trimWhitespace } from '../../util/string';

/** Returns the name without surrounding blanks. Throws `EmptyDisplayNameError` if none is left. */
export function sanitizeDisplayNameOrToast(displayName: string): string {
  const name = trimWhitespace(displayName);
  if (!name) throw new EmptyDisplayNameError();
  return name;
}
