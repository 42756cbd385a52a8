/** Decrypts profile pictures in the older format. The URL of a picture tells which format it has. */

const NONCE_LENGTH = 12;
const TAG_LENGTH = 16;
const KEY_LENGTH = 32;

export class ProfileDecryptError extends Error {}
ProfileDecryptError.prototype.name = 'ProfileDecryptError';

export async function decryptProfile(
  blob: Uint8Array<ArrayBuffer>,
  profileKey: Uint8Array<ArrayBuffer>,
): Promise<Uint8Array<ArrayBuffer>> {
  // 28 bytes would hold only a nonce and a tag, so 29 is the shortest input that is accepted.
  if (blob.length <= NONCE_LENGTH + TAG_LENGTH) {
    throw new Error(`Got too short input: ${blob.length}`);
  }
  if (profileKey.length !== KEY_LENGTH) throw new Error('Got invalid length profile key');
  const name = 'AES-GCM';
  const key = await crypto.subtle.importKey('raw', profileKey, name, false, ['decrypt']);
  const iv = blob.subarray(0, NONCE_LENGTH);
  try {
    // The tag stays at the end of the ciphertext, where Web Crypto expects it; its default length
    // is 16 bytes.
    return new Uint8Array(
      await crypto.subtle.decrypt({ name, iv }, key, blob.subarray(NONCE_LENGTH)),
    );
  } catch {
    // A wrong key and altered bytes fail alike. The separate class distinguishes this from the
    // length errors above.
    throw new ProfileDecryptError(
      'Failed to decrypt profile data. Most likely the profile key has changed.',
    );
  }
}
