import { tr } from '../localization/locale_tools';
import { PASSWORD_LENGTH } from '../util/constants';

/**
 * Printable ASCII without quotation marks and apostrophes, since some keyboards type other forms of these.
 */
const ALLOWED = /^[a-zA-Z0-9 \-!?/\\().,_`~@#$%^&*+=[\]{}|<>:;]+$/;

/** Checks a new application password. Returns an error text for the user, or null if it is valid. */
export function validatePassword(password: unknown): string | null {
  if (typeof password !== 'string') return tr('passwordError');
  const { MIN_PASSWORD_LEN: min, MAX_PASSWORD_LEN: max } = PASSWORD_LENGTH;
  if (password.length < min || password.length > max) {
    return tr('passwordErrorLength', { min, max });
  }
  return ALLOWED.test(password) ? null : tr('passwordError');
}
