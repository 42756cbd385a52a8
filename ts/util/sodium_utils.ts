/**
 * Computes the keys for blinded ids, which identify members on one community server without revealing their
 * accounts.
 */
import type Sodium from 'libsodium-wrappers-sumo';
import { concat } from '../../zuvodizu/crypto/bytes';

/** The library after it has loaded. */
export type LibSodiumWrappers = typeof Sodium;

/**
 * Returns the factor by which keys are multiplied to blind them for one community server. `serverPublicKey`
 * has 64 hexadecimal digits.
 */
export function generateBlindingFactor(
  serverPublicKey: string,
  sodium: LibSodiumWrappers,
): Uint8Array {
  const hash = sodium.crypto_generichash(64, sodium.from_hex(serverPublicKey), null);
  if (!hash?.length) throw new Error('generateBlindingFactor: crypto_generichash failed');
  return sodium.crypto_core_ed25519_scalar_reduce(hash);
}

export function combineKeys(
  scalar: Uint8Array,
  point: Uint8Array,
  sodium: LibSodiumWrappers,
): Uint8Array {
  return sodium.crypto_scalarmult_ed25519_noclamp(scalar, point);
}

/** Converts an Ed25519 secret key of 64 bytes to a scalar. */
export function generatePrivateKeyScalar(
  secretKey: Uint8Array,
  sodium: LibSodiumWrappers,
): Uint8Array {
  return sodium.crypto_sign_ed25519_sk_to_curve25519(secretKey);
}

/** Returns the key for messages between two blinded ids. Both sides get the same one. */
export function sharedBlindedEncryptionKey(
  ourSecretKey: Uint8Array,
  otherBlindedPublicKey: Uint8Array,
  senderBlindedPublicKey: Uint8Array,
  recipientBlindedPublicKey: Uint8Array,
  sodium: LibSodiumWrappers,
): Uint8Array {
  const scalar = generatePrivateKeyScalar(ourSecretKey, sodium);
  const shared = combineKeys(scalar, otherBlindedPublicKey, sodium);
  return sodium.crypto_generichash(
    32,
    concat(shared, senderBlindedPublicKey, recipientBlindedPublicKey),
    null,
  );
}

export function toX25519(ed25519PublicKey: Uint8Array, sodium: LibSodiumWrappers): Uint8Array {
  return sodium.crypto_sign_ed25519_pk_to_curve25519(ed25519PublicKey);
}
