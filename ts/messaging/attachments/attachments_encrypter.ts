/** Decrypts files and profile pictures in the older formats. The URL of a file tells which format it has. */

const IV_LENGTH = 16;
const MAC_LENGTH = 32;
const NONCE_LENGTH = 12;
const TAG_LENGTH = 16;
const KEY_LENGTH = 32;

/** Decrypts a file. The returned content still has the sender's padding. */
export async function decryptAttachment(
  blob: Uint8Array<ArrayBuffer>,
  keys: Uint8Array<ArrayBuffer>,
  digest: Uint8Array | null,
): Promise<Uint8Array<ArrayBuffer>> {
  // The first 32 bytes are the AES key, the last 32 the MAC key.
  if (keys.length !== 2 * KEY_LENGTH) throw new Error('Got invalid length attachment keys');
  if (blob.length < IV_LENGTH + MAC_LENGTH) throw new Error('Got invalid length attachment');
  // The file consists of IV, ciphertext and MAC. In a file of 80 bytes, bytes 0 to 47 are signed;
  // of these, the first 16 are the IV and the other 32 the ciphertext.
  const signed = blob.subarray(0, -MAC_LENGTH);
  if (!(await isMacValid(keys.subarray(KEY_LENGTH), blob.subarray(-MAC_LENGTH), signed))) {
    throw new Error('Bad MAC');
  }
  if (!digest) throw new Error('Failure: Ask sender to update Vessa and resend.');
  // The digest covers the whole file including the MAC, unlike the MAC itself, which covers only
  // what precedes it.
  if (!areEqual(new Uint8Array(await crypto.subtle.digest('SHA-256', blob)), digest)) {
    throw new Error('Bad digest');
  }
  const name = 'AES-CBC';
  const key = await crypto.subtle.importKey('raw', keys.subarray(0, KEY_LENGTH), name, false, [
    'decrypt',
  ]);
  const iv = signed.subarray(0, IV_LENGTH);
  return new Uint8Array(await crypto.subtle.decrypt({ name, iv }, key, signed.subarray(IV_LENGTH)));
}

/**
 * A class of its own lets callers tell a failed decryption from input of a wrong length, which
 * throws a plain Error.
 */
export class ProfileDecryptError extends Error {}
ProfileDecryptError.prototype.name = 'ProfileDecryptError';

/**
 * The input is a nonce of 12 bytes, the ciphertext and a tag of 16 bytes, so at least 29 bytes are
 * needed. The tag stays attached, because Web Crypto expects it at the end of the ciphertext.
 */
export async function decryptProfile(
  blob: Uint8Array<ArrayBuffer>,
  profileKey: Uint8Array<ArrayBuffer>,
): Promise<Uint8Array<ArrayBuffer>> {
  if (blob.length <= NONCE_LENGTH + TAG_LENGTH) {
    throw new Error(`Got too short input: ${blob.length}`);
  }
  if (profileKey.length !== KEY_LENGTH) throw new Error('Got invalid length profile key');
  const name = 'AES-GCM';
  const key = await crypto.subtle.importKey('raw', profileKey, name, false, ['decrypt']);
  const iv = blob.subarray(0, NONCE_LENGTH);
  try {
    return new Uint8Array(
      await crypto.subtle.decrypt({ name, iv }, key, blob.subarray(NONCE_LENGTH)),
    );
  } catch {
    throw new ProfileDecryptError(
      'Failed to decrypt profile data. Most likely the profile key has changed.',
    );
  }
}

async function isMacValid(
  macKey: Uint8Array<ArrayBuffer>,
  mac: Uint8Array<ArrayBuffer>,
  content: Uint8Array<ArrayBuffer>,
): Promise<boolean> {
  const algorithm = { name: 'HMAC', hash: 'SHA-256' };
  const key = await crypto.subtle.importKey('raw', macKey, algorithm, false, ['verify']);
  return crypto.subtle.verify('HMAC', key, mac, content);
}

/** Compares in constant time, so that the duration reveals nothing about the position of a wrong byte. */
function areEqual(a: Uint8Array, b: Uint8Array): boolean {
  // If b is longer but starts with a, the difference is 0, so the lengths must be compared as
  // well.
  const difference = a.reduce((found, byte, index) => found | (byte ^ b[index]), 0);
  return a.length === b.length && difference === 0;
}
