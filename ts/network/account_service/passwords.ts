import { fromUInt8ArrayToBase64 } from '../../util/string';
import { accessKey } from './keys';

const MIN_LENGTH = 8;
const SALT_BYTES = 16;

/** Why nobody may choose this password; nothing when it is good. */
export function passwordProblem(password: string): string | null {
  if (password.length < MIN_LENGTH) return 'Use at least 8 characters';
  if (/^[0-9]+$/.test(password)) return "Don't use only numbers";
  return null;
}

/** Keyboards encode accents as one character or as two: all of them have to give the same password. */
const normalize = (password: string) => password.normalize('NFC');

/** What a typed password may have been when it was chosen. Formerly it was kept as it was typed. */
export function listSpellings(password: string): string[] {
  return [...new Set([normalize(password), password, password.normalize('NFD')])];
}

/** A new password as the service keeps it. */
export async function passwordBody(
  password: string,
): Promise<{ salt: string; access_key: string }> {
  const salt = crypto.getRandomValues(new Uint8Array(SALT_BYTES));
  return {
    salt: fromUInt8ArrayToBase64(salt),
    access_key: fromUInt8ArrayToBase64(await accessKey(normalize(password), salt)),
  };
}
