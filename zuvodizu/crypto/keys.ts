/**
 * Functions that derive keys, sign, encrypt and decrypt. `sign` begins every text with `CONTEXT`, so its
 * signatures are never valid in another program that uses the same key.
 */
import sodium from 'libsodium-wrappers-sumo';
import { concat, type Part, pack } from './bytes';

/** Wait for this promise before the first call of the library. All its functions are synchronous. */
export const ready: Promise<void> = sodium.ready;

const CONTEXT = 'zuvodizu 1';
const NONCE_BYTES = 24;
const TAG_BYTES = 16;

/** Derives a 32-byte key from a secret of 16 to 64 bytes. `label` and `parts` say what it is for. */
export function derive(secret: Uint8Array, label: string, ...parts: Part[]): Uint8Array {
  return sodium.crypto_generichash(32, pack(CONTEXT, label, ...parts), secret);
}

/** Signs the parts. `key` is an Ed25519 secret key of 64 bytes, and `label` the purpose of the signature. */
export function sign(key: Uint8Array, label: string, ...parts: Part[]): Uint8Array {
  return sodium.crypto_sign_detached(pack(CONTEXT, label, ...parts), key);
}

export function verify(
  signature: Uint8Array,
  publicKey: Uint8Array,
  label: string,
  ...parts: Part[]
): boolean {
  return verifyDetached(signature, pack(CONTEXT, label, ...parts), publicKey);
}

/** Checks an Ed25519 signature. Returns false for malformed input instead of throwing. */
export function verifyDetached(
  signature: Uint8Array,
  message: Uint8Array,
  publicKey: Uint8Array,
): boolean {
  return (
    signature.length === 64 &&
    publicKey.length === 32 &&
    sodium.crypto_sign_verify_detached(signature, message, publicKey)
  );
}

/**
 * Encrypts a text. Equal input has equal output, so storing it again creates no second message. Different
 * texts never get the same nonce.
 */
export function box(key: Uint8Array, text: Uint8Array): Uint8Array {
  const nonce = sodium.crypto_generichash(NONCE_BYTES, text, derive(key, 'nonce'));
  return concat(
    nonce,
    sodium.crypto_aead_xchacha20poly1305_ietf_encrypt(text, null, null, nonce, cipherKey(key)),
  );
}

/** Decrypts the result of `box`. Returns null if the key is wrong or the data was changed. */
export function openBox(key: Uint8Array, boxed: Uint8Array): Uint8Array | null {
  return openPrepared(cipherKey(key), boxed);
}

/**
 * Returns a function like `openBox` for one key. This is faster for many boxes, since the key is prepared
 * once.
 */
export function boxOpener(key: Uint8Array): (boxed: Uint8Array) => Uint8Array | null {
  const prepared = cipherKey(key);
  return boxed => openPrepared(prepared, boxed);
}

/** Pads the text to a multiple of `step` bytes, which hides its exact length. Adds at least one byte. */
export function pad(text: Uint8Array, step: number): Uint8Array {
  return sodium.pad(text, step);
}

export function unpad(padded: Uint8Array, step: number): Uint8Array {
  if (padded.length === 0 || padded.length % step !== 0) {
    throw new Error('malformed data: not padded');
  }
  // Return a copy, because a view takes its whole buffer along when it is posted to another thread.
  return sodium.unpad(padded, step).slice();
}

/** Returns the shared secret of our X25519 secret key and their public key. Throws for unusable keys. */
export function dh(secretKey: Uint8Array, publicKey: Uint8Array): Uint8Array {
  return sodium.crypto_scalarmult(secretKey, publicKey);
}

export function toX25519Secret(ed25519SecretKey: Uint8Array): Uint8Array {
  return sodium.crypto_sign_ed25519_sk_to_curve25519(ed25519SecretKey);
}

export function toX25519Public(ed25519PublicKey: Uint8Array): Uint8Array {
  return sodium.crypto_sign_ed25519_pk_to_curve25519(ed25519PublicKey);
}

/** Returns the Ed25519 key pair of a 32-byte seed. The secret key has 64 bytes. */
export function keyPairOfSeed(seed: Uint8Array): { publicKey: Uint8Array; secretKey: Uint8Array } {
  const { publicKey, privateKey } = sodium.crypto_sign_seed_keypair(seed);
  return { publicKey, secretKey: privateKey };
}

/** Returns the seed of an Ed25519 secret key. It is the first half, and the public key is the second. */
export function seedOf(ed25519SecretKey: Uint8Array): Uint8Array {
  return ed25519SecretKey.subarray(0, 32);
}

export function publicKeyOf(ed25519SecretKey: Uint8Array): Uint8Array {
  return ed25519SecretKey.subarray(32);
}

function cipherKey(key: Uint8Array): Uint8Array {
  return derive(key, 'cipher');
}

function openPrepared(key: Uint8Array, boxed: Uint8Array): Uint8Array | null {
  if (boxed.length < NONCE_BYTES + TAG_BYTES) return null;
  try {
    return sodium.crypto_aead_xchacha20poly1305_ietf_decrypt(
      null,
      boxed.subarray(NONCE_BYTES),
      null,
      boxed.subarray(0, NONCE_BYTES),
      key,
    );
  } catch {
    return null;
  }
}
