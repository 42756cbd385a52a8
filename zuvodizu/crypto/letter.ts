/**
 * A letter is a signed message before its encryption. The signature includes the recipient, so a reader can't
 * forward the letter as if it had been written to somebody else.
 */
import { concat, Reader } from './bytes';
import { accountIdOf } from './ids';
import { pad, publicKeyOf, sign, unpad, verify } from './keys';

const PADDING_STEP = 256;
const LATEST_TIME_MS = 2 ** 48 - 1;

export interface Letter {
  senderId: string;
  sentTimestampMs: number;
  plaintext: Uint8Array;
}

/** Signs a message. `destination` is the id of the recipient or group with its prefix, 33 bytes. */
export function writeLetter(
  senderSecretKey: Uint8Array,
  destination: Uint8Array,
  sentTimestampMs: number,
  plaintext: Uint8Array,
): Uint8Array {
  const time = writeTime(sentTimestampMs);
  return concat(
    publicKeyOf(senderSecretKey),
    time,
    sign(senderSecretKey, 'letter', destination, time, plaintext),
    pad(plaintext, PADDING_STEP),
  );
}

export function readLetter(letter: Uint8Array, destination: Uint8Array): Letter {
  const reader = new Reader(letter);
  const senderKey = reader.bytes(32);
  const time = reader.bytes(6);
  const signature = reader.bytes(64);
  const plaintext = unpad(reader.rest(), PADDING_STEP);
  if (!verify(signature, senderKey, 'letter', destination, time, plaintext)) {
    throw new Error('the signature does not match the sender, the recipient or the text');
  }
  return { senderId: accountIdOf(senderKey), sentTimestampMs: readTime(time), plaintext };
}

function writeTime(ms: number): Uint8Array {
  if (!Number.isInteger(ms) || ms < 0 || ms > LATEST_TIME_MS) {
    throw new Error('not a time in milliseconds');
  }
  const bytes = new DataView(new ArrayBuffer(8));
  bytes.setBigUint64(0, BigInt(ms));
  return new Uint8Array(bytes.buffer, 2);
}

function readTime(bytes: Uint8Array): number {
  return bytes.reduce((ms, byte) => ms * 256 + byte, 0);
}
