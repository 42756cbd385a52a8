import { sha256 as hashSha256 } from '@noble/hashes/sha2.js';
import sodium from 'libsodium-wrappers-sumo';
import type { LibSodiumWrappers } from '../util/sodium_utils';
import { encode, fromUInt8ArrayToBase64 } from '../util/string';

export { concat as concatUInt8Array } from '../../zuvodizu/crypto/bytes';

/** Resolves to the cryptography library once it has loaded. */
export async function getSodiumRenderer(): Promise<LibSodiumWrappers> {
  await sodium.ready;
  return sodium;
}

/** Returns the hash in base64. */
export function sha256(data: string | Uint8Array): string {
  const bytes = typeof data === 'string' ? new Uint8Array(encode(data, 'utf8')) : data;
  return fromUInt8ArrayToBase64(hashSha256(bytes));
}
