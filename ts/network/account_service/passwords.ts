import { fromUInt8ArrayToBase64 } from '../../util/string';
import { accessKey } from './keys';

const MIN_LENGTH = 8;
const SALT_BYTES = 16;

/** Returns why a new password is not accepted, or null if it is. */
export function passwordProblem(password: string): string | null {
  if (password.length < MIN_LENGTH) return 'Use at least 8 characters';
  if (/^[0-9]+$/.test(password)) return "Don't use only numbers";
  return null;
}

/**
 * Keyboards encode a letter with an accent as one character or as two. This makes both the same, so that they
 * have the same hash.
 */
const normalize = (password: string) => password.normalize('NFC');

/**
 * Returns all encodings to try at login, because former versions hashed a password without normalising it.
 */
export function listSpellings(password: string): string[] {
  return [...new Set([normalize(password), password, password.normalize('NFD')])];
}

/** Returns the fields of a request that sets a new password. */
export async function passwordBody(
  password: string,
): Promise<{ salt: string; access_key: string }> {
  const salt = crypto.getRandomValues(new Uint8Array(SALT_BYTES));
  return {
    salt: fromUInt8ArrayToBase64(salt),
    access_key: fromUInt8ArrayToBase64(await accessKey(normalize(password), salt)),
  };
}
