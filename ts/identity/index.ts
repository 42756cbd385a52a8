/** The small cryptographic helpers that most page code needs. */
import { sha256 as hashSha256 } from '@noble/hashes/sha2.js';
import sodium from 'libsodium-wrappers-sumo';
import type { LibSodiumWrappers } from '../util/sodium_utils';
import { encode, fromUInt8ArrayToBase64 } from '../util/string';

export { concat as concatUInt8Array } from '../../zuvodizu/crypto/bytes';

/** Page code's only way to the library, which has to load before it can be used. */
export async function getSodiumRenderer(): Promise<LibSodiumWrappers> {
  await sodium.ready;
  return sodium;
}

/** In base64. */
export function sha256(data: string | Uint8Array): string {
  const bytes = typeof data === 'string' ? new Uint8Array(encode(data, 'utf8')) : data;
  return fromUInt8ArrayToBase64(hashSha256(bytes));
}
