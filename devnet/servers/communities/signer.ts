/*
 * Checks who signed a request or a post. `findCommunityUser` rebuilds the signed bytes from the
 * request, verifies them and turns the key into a user id. `isPostSignedBy` takes such an id and
 * picks the verification by its prefix.
 */
import sodium from 'libsodium-wrappers-sumo';
import { verifyWithX25519 } from '../../../zuvodizu/crypto/xed25519';
import type { ServerRequest } from '../onion_server';

const TOLERANCE_SECONDS = 60;

/** Returns the user id of the request's signer in this community, or null without a valid signature. */
export function findCommunityUser(
  { headers, method, endpoint, body }: ServerRequest,
  serverKey: string,
  now: number,
): string | null {
  const [, prefix, hex] = /^(00|15)([0-9a-f]{64})$/.exec(headers['x-tolvan-pubkey'] ?? '') ?? [];
  const timestamp = headers['x-tolvan-timestamp'] ?? '';
  const nonce = Buffer.from(headers['x-tolvan-nonce'] ?? '', 'base64');
  const signature = Buffer.from(headers['x-tolvan-signature'] ?? '', 'base64');
  // `now` is in milliseconds. A timestamp that is not a number gives NaN, which fails the
  // comparison.
  const isNow = Math.abs(Number(timestamp) - now / 1000) <= TOLERANCE_SECONDS;
  if (!hex || !isNow || nonce.length !== 16 || signature.length !== 64) return null;

  const key = Buffer.from(hex, 'hex');
  // The order of the parts must match what the client signed. A null body adds nothing, not even a
  // hash.
  const signed = Buffer.concat([
    Buffer.from(serverKey, 'hex'),
    nonce,
    Buffer.from(`${timestamp}${method}${endpoint}`),
    ...(body ? [sodium.crypto_generichash(64, body, null)] : []),
  ]);
  if (!sodium.crypto_sign_verify_detached(signature, signed, key)) return null;
  return prefix === '15'
    ? `15${hex}`
    : `05${sodium.to_hex(sodium.crypto_sign_ed25519_pk_to_curve25519(key))}`;
}

export function isPostSignedBy(user: string, data: Buffer, signature: Buffer): boolean {
  const key = Buffer.from(user.slice(2), 'hex');
  if (signature.length !== 64) return false;
  // After `05` comes a converted X25519 key, which Ed25519 verification cannot use directly.
  return user.startsWith('15')
    ? sodium.crypto_sign_verify_detached(signature, data, key)
    : verifyWithX25519(key, data, signature);
}
