/**
 * The client's side of the onion encryption. It shares no code with the network, so that tests find mistakes
 * in either.
 */
import {
  createCipheriv,
  createDecipheriv,
  createHmac,
  createPublicKey,
  diffieHellman,
  generateKeyPairSync,
  randomBytes,
} from 'node:crypto';

/**
 * The length is four bytes in the machine's byte order and counts only the payload, so it marks
 * where the JSON text begins. On a little-endian machine, 300 bytes give 2c 01 00 00.
 */
export function frame(payload: Buffer, record: object): Buffer {
  const length = Buffer.from(new Uint32Array([payload.length]).buffer);
  return Buffer.concat([length, payload, Buffer.from(JSON.stringify(record))]);
}

export function sealFor(x25519: string, plaintext: Buffer) {
  const { publicKey, privateKey } = generateKeyPairSync('x25519');
  const x = Buffer.from(x25519, 'hex').toString('base64url');
  const recipient = createPublicKey({ format: 'jwk', key: { kty: 'OKP', crv: 'X25519', x } });
  const shared = diffieHellman({ privateKey, publicKey: recipient });
  // The text is the HMAC key and the shared secret the message; swapped, they would give another
  // key.
  const key = createHmac('sha256', 'JXWP').update(shared).digest();
  const nonce = randomBytes(12);
  const cipher = createCipheriv('aes-256-gcm', key, nonce);
  const payload = [nonce, cipher.update(plaintext), cipher.final(), cipher.getAuthTag()];
  const ephemeralKey = Buffer.from(String(publicKey.export({ format: 'jwk' }).x), 'base64url');
  return { key, payload: Buffer.concat(payload), ephemeral_key: ephemeralKey.toString('hex') };
}

/**
 * Expects the layout that `sealFor` builds: 12 bytes of nonce, the ciphertext, 16 bytes of tag.
 * `final` throws if the tag doesn't match.
 */
export function open(key: Buffer, sealed: Buffer): Buffer {
  const decipher = createDecipheriv('aes-256-gcm', key, sealed.subarray(0, 12));
  decipher.setAuthTag(sealed.subarray(-16));
  return Buffer.concat([decipher.update(sealed.subarray(12, -16)), decipher.final()]);
}
