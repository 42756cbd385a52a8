import { tr } from '../localization/locale_tools';
import { PASSWORD_LENGTH } from '../util/constants';

/** Printable ASCII without quotation mark and apostrophe, which keyboards replace by others. */
const ALLOWED = /^[a-zA-Z0-9 \-!?/\\().,_`~@#$%^&*+=[\]{}|<>:;]+$/;

/** What is wrong with a new application password, in the user's language; null when nothing is. */
export function validatePassword(password: unknown): string | null {
  if (typeof password !== 'string') return tr('passwordError');
  const { MIN_PASSWORD_LEN: min, MAX_PASSWORD_LEN: max } = PASSWORD_LENGTH;
  if (password.length < min || password.length > max) {
    return tr('passwordErrorLength', { min, max });
  }
  return ALLOWED.test(password) ? null : tr('passwordError');
}
