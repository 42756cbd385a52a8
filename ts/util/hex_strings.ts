/** Strict parsing of hexadecimal texts, for group keys. */
import { fromHexToArray, toHex } from './string';

const PREFIXED_KEY_BYTES = 33;

export const HexString = {
  isHexString,
  fromHexString,
  fromHexStringNoPrefix,
  toHexString: (bytes: Uint8Array): string => toHex(bytes),
};

/**
 * An empty text is not accepted, because the pattern needs at least one digit. "abc" fails for its
 * odd length.
 */
function isHexString(text: string): boolean {
  return text.length % 2 === 0 && /^[0-9a-f]+$/i.test(text);
}

function fromHexString(text: string): Uint8Array<ArrayBuffer> {
  if (!isHexString(text)) throw new Error('Not a hex string');
  return fromHexToArray(text);
}

/**
 * Drops the first byte of a 33-byte key without checking its value. Other lengths, such as 32,
 * stay whole.
 */
function fromHexStringNoPrefix(text: string): Uint8Array<ArrayBuffer> {
  const bytes = fromHexString(text);
  return bytes.length === PREFIXED_KEY_BYTES ? bytes.slice(1) : bytes;
}
