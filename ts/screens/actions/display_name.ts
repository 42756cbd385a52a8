import { EmptyDisplayNameError } from '../../util/errors';
import { trimWhitespace } from '../../util/string';

/** The name without blanks around it. It shows nothing itself: what an empty name means is up to the caller. */
export function sanitizeDisplayNameOrToast(displayName: string): string {
  const name = trimWhitespace(displayName);
  if (!name) throw new EmptyDisplayNameError();
  return name;
}
