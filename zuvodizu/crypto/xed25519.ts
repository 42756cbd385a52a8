/**
 * Signs with X25519 keys. Each one corresponds to two Ed25519 keys, which differ only in their sign bit. We
 * always use the one whose sign bit is 0.
 */
import { ed25519 } from '@noble/curves/ed25519.js';
import sodium from 'libsodium-wrappers-sumo';
import { concat } from './bytes';
import { verifyDetached } from './keys';

const { Fp } = ed25519.Point;
const TOP_BIT = 0x80;

/**
 * The hash for the nonce begins with these bytes, so that it never equals a hash in a normal Ed25519
 * signature.
 */
const NONCE_PREFIX = Uint8Array.from({ length: 32 }, (_, i) => (i === 0 ? 0xfe : 0xff));

/** Signs a message. The same message always gets the same signature. */
export function signWithX25519(secretKey: Uint8Array, message: Uint8Array): Uint8Array {
  const { scalar, publicKey } = toEd25519(secretKey);
  const nonce = reducedHash(NONCE_PREFIX, scalar, message);
  const noncePoint = sodium.crypto_scalarmult_ed25519_base_noclamp(nonce);
  const challenge = reducedHash(noncePoint, publicKey, message);
  const answer = sodium.crypto_core_ed25519_scalar_add(
    nonce,
    sodium.crypto_core_ed25519_scalar_mul(challenge, scalar),
  );
  return concat(noncePoint, answer);
}

/**
 * Checks a signature. Two Ed25519 keys belong to an X25519 key, and differ only in the sign bit. Accepts
 * signatures by either of them.
 */
export function verifyWithX25519(
  publicKey: Uint8Array,
  message: Uint8Array,
  signature: Uint8Array,
): boolean {
  if (publicKey.length !== 32 || signature.length !== 64) return false;
  const edwardsKey = toEdwardsKey(publicKey);
  if (!edwardsKey) return false;
  edwardsKey[31] |= signature[63] & TOP_BIT;
  const plainSignature = Uint8Array.from(signature);
  plainSignature[63] &= ~TOP_BIT;
  return verifyDetached(plainSignature, message, edwardsKey);
}

function toEd25519(x25519SecretKey: Uint8Array) {
  const scalar = Uint8Array.from(x25519SecretKey);
  scalar[0] &= 0xf8;
  scalar[31] = (scalar[31] & 0x7f) | 0x40;
  const publicKey = sodium.crypto_scalarmult_ed25519_base_noclamp(scalar);
  if ((publicKey[31] & TOP_BIT) === 0) return { scalar, publicKey };
  publicKey[31] &= ~TOP_BIT;
  return { scalar: sodium.crypto_core_ed25519_scalar_negate(scalar), publicKey };
}

/** Converts an X25519 key to the Ed25519 key with the sign bit 0. Returns null for an invalid key. */
export function toEdwardsKey(x25519PublicKey: Uint8Array): Uint8Array | null {
  try {
    const u = Fp.fromBytes(x25519PublicKey);
    return Fp.toBytes(Fp.div(Fp.sub(u, Fp.ONE), Fp.add(u, Fp.ONE)));
  } catch {
    return null;
  }
}

function reducedHash(...parts: Uint8Array[]): Uint8Array {
  return sodium.crypto_core_ed25519_scalar_reduce(sodium.crypto_hash_sha512(concat(...parts)));
}
