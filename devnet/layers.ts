/**
 * Decrypts the layers of onion requests for nodes and servers, and encrypts the answers. A decrypted layer
 * contains the length of a payload (32 bits, little-endian), the payload, and a JSON record.
 */
import { createCipheriv, createDecipheriv, createHmac, randomBytes } from 'node:crypto';
import { dh } from '../zuvodizu/crypto/keys';
import { BadRequest } from './http';

const KEY_LABEL = 'JXWP';
const CIPHER = 'aes-256-gcm';
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

export interface Frame {
  payload: Buffer;
  record: Record<string, unknown>;
}

export interface Layer {
  plaintext: Buffer;
  /** The key for encrypting the answer. The request was encrypted with the same key. */
  answerKey: Buffer;
}

export function makeFrame(payload: Buffer, record: Record<string, unknown>): Buffer {
  const length = Buffer.alloc(4);
  length.writeUInt32LE(payload.length);
  return Buffer.concat([length, payload, Buffer.from(JSON.stringify(record))]);
}

export function readFrame(bytes: Buffer): Frame {
  const end = bytes.length < 4 ? Number.POSITIVE_INFINITY : 4 + bytes.readUInt32LE();
  if (end > bytes.length) throw new BadRequest('the frame ends too early');
  try {
    return { payload: bytes.subarray(4, end), record: JSON.parse(bytes.toString('utf8', end)) };
  } catch {
    throw new BadRequest('the frame contains no JSON record');
  }
}

/**
 * Decrypts the payload of a frame with the receiver's secret key and the sender's temporary public key, which
 * is in the frame's record.
 */
export function openLayer(frame: Buffer, secretKey: Uint8Array): Layer {
  const { payload, record } = readFrame(frame);
  const ephemeralKey = Buffer.from(String(record?.ephemeral_key), 'hex');
  try {
    const answerKey = deriveKey(secretKey, ephemeralKey);
    return { plaintext: unseal(payload, answerKey), answerKey };
  } catch {
    throw new BadRequest('the layer is encrypted for another key');
  }
}

function deriveKey(secretKey: Uint8Array, publicKey: Uint8Array): Buffer {
  return createHmac('sha256', KEY_LABEL).update(dh(secretKey, publicKey)).digest();
}

export function seal(plaintext: Buffer, key: Buffer): Buffer {
  const nonce = randomBytes(NONCE_BYTES);
  const cipher = createCipheriv(CIPHER, key, nonce);
  return Buffer.concat([nonce, cipher.update(plaintext), cipher.final(), cipher.getAuthTag()]);
}

function unseal(sealed: Buffer, key: Buffer): Buffer {
  const tagStart = sealed.length - TAG_BYTES;
  const decipher = createDecipheriv(CIPHER, key, sealed.subarray(0, NONCE_BYTES), {
    authTagLength: TAG_BYTES,
  });
  decipher.setAuthTag(sealed.subarray(tagStart));
  return Buffer.concat([decipher.update(sealed.subarray(NONCE_BYTES, tagStart)), decipher.final()]);
}
