/** Encrypts the layers of an onion request, each for one node or server. */
import { hmac } from '@noble/hashes/hmac.js';
import { sha256 } from '@noble/hashes/sha2.js';
import sodium from 'libsodium-wrappers-sumo';
import { concat } from '../../../../../zuvodizu/crypto/bytes';
import { log } from '../../../../util/logger';
import { fromHexToArray } from '../../../../util/string';

const HMAC_KEY = new TextEncoder().encode('JXWP');
const NONCE_BYTES = 12;

type Bytes = Uint8Array<ArrayBuffer>;

export interface SealedLayer {
  /** The nonce, the encrypted content and the authentication tag. */
  ciphertext: Bytes;
  /** The key that decrypts the recipient's answer. */
  symmetricKey: Bytes;
  /** The recipient derives the same symmetric key from this. */
  ephemeralKey: Bytes;
}

/**
 * Encrypts a layer for a node or server. `recipientKey` is its X25519 key in hex. Returns null if that fails.
 */
export async function encryptForPubkey(
  recipientKey: string,
  payload: Bytes,
): Promise<SealedLayer | null> {
  try {
    if (typeof recipientKey !== 'string') throw new TypeError('pubkeyX25519str type not correct');
    assertBytes(payload);
    const ephemeral = sodium.crypto_box_keypair();
    const symmetricKey = deriveSymmetricKey(fromHexToArray(recipientKey), ephemeral.privateKey);
    const ciphertext = await encryptAesGcm(symmetricKey, payload);
    return { ciphertext, symmetricKey, ephemeralKey: ephemeral.publicKey as Bytes };
  } catch (error) {
    log.error('encryptForPubkey got an error:', error);
    return null;
  }
}

/** Derives the key for a layer from two X25519 keys. Sender and recipient get the same result. */
export function deriveSymmetricKey(publicKey: Uint8Array, secretKey: Uint8Array): Bytes {
  assertBytes(publicKey);
  assertBytes(secretKey);
  return hmac(sha256, HMAC_KEY, sodium.crypto_scalarmult(secretKey, publicKey)) as Bytes;
}

export async function DecryptAESGCM(symmetricKey: Bytes, data: Bytes): Promise<Bytes> {
  assertBytes(symmetricKey);
  assertBytes(data);
  const iv = data.subarray(0, NONCE_BYTES);
  const key = await importKey(symmetricKey, 'decrypt');
  const plaintext = await crypto.subtle.decrypt(
    { name: 'AES-GCM', iv },
    key,
    data.subarray(NONCE_BYTES),
  );
  return new Uint8Array(plaintext);
}

async function encryptAesGcm(symmetricKey: Bytes, payload: Bytes): Promise<Bytes> {
  const iv = crypto.getRandomValues(new Uint8Array(NONCE_BYTES));
  const key = await importKey(symmetricKey, 'encrypt');
  const encrypted = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, payload);
  return concat(iv, new Uint8Array(encrypted)) as Bytes;
}

function importKey(key: Bytes, usage: 'encrypt' | 'decrypt') {
  return crypto.subtle.importKey('raw', key, 'AES-GCM', false, [usage]);
}

function assertBytes(value: unknown): void {
  if (!(value instanceof Uint8Array)) throw new TypeError('val type not correct');
}
