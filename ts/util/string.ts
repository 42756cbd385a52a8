/** Converts between texts and bytes, and other helpers for texts. */
import { toHex as bytesToHex } from '../../zuvodizu/crypto/bytes';

/** "binary" means one byte for each character. */
export type Encoding = 'hex' | 'base64' | 'binary' | 'utf8';
export type Bytes = Uint8Array | ArrayBuffer;

const INVISIBLE = /[\s\u200B-\u200F\u2060\uFEFF]/;

/**
 * How many characters are converted at once. The stack limits the number of arguments of
 * `String.fromCharCode`.
 */
const CHARACTERS_AT_ONCE = 8192;

export function encode(text: string, encoding: Encoding): ArrayBuffer {
  return toBytes(text, encoding).buffer;
}

export function decode(bytes: Bytes, encoding: Encoding): string {
  const array = bytes instanceof Uint8Array ? bytes : new Uint8Array(bytes);
  switch (encoding) {
    case 'hex':
      return bytesToHex(array);
    case 'base64':
      return btoa(toBinaryText(array));
    case 'binary':
      return toBinaryText(array);
    case 'utf8':
      return new TextDecoder('utf-8', { ignoreBOM: true }).decode(array);
  }
}

export const toHex = (bytes: Bytes) => decode(bytes, 'hex');
export const fromHex = (text: string) => encode(text, 'hex');
export const fromHexToArray = (text: string) => toBytes(text, 'hex');

export const fromBase64ToArrayBuffer = (text: string) => encode(text, 'base64');
export const fromBase64ToArray = (text: string) => toBytes(text, 'base64');
export const fromArrayBufferToBase64 = (bytes: Bytes) => decode(bytes, 'base64');
export const fromUInt8ArrayToBase64 = (bytes: Uint8Array) => decode(bytes, 'base64');

export function stringToArrayBuffer(text: string): ArrayBuffer {
  if (typeof text !== 'string') throw new TypeError("'string' must be a string");
  return encode(text, 'binary');
}

export function stringToUint8Array(text?: string | null): Uint8Array<ArrayBuffer> {
  return text ? new Uint8Array(stringToArrayBuffer(text)) : new Uint8Array(0);
}

/** Shortens a key or an id for log lines. */
export function ed25519Str(key: string): string {
  return `(...${key.length > 58 ? key.slice(58) : key})`;
}

/** Removes spaces and invisible characters at both ends, so that a name cannot look empty. */
export function trimWhitespace(text: string): string {
  let start = 0;
  let end = text.length;
  // Don't use a regular expression. With many spaces, searching for the end would take quadratic time.
  while (start < end && INVISIBLE.test(text[start])) start++;
  while (end > start && INVISIBLE.test(text[end - 1])) end--;
  return text.slice(start, end);
}

/** Cuts a text to at most `maxLength` UTF-16 units without splitting a character such as an emoji. */
export function cutBetweenCharacters(text: string, maxLength: number): string {
  if (text.length <= maxLength) return text;
  let cut = '';
  for (const { segment } of splitIntoCharacters(text)) {
    if (cut.length + segment.length > maxLength) break;
    cut += segment;
  }
  return cut;
}

/** Counts visible characters: a flag emoji counts as one, although it consists of several code points. */
export const countCharacters = (text: string): number => [...splitIntoCharacters(text)].length;

export function cutAfterCharacters(text: string, most: number): string {
  let count = 0;
  for (const { index } of splitIntoCharacters(text)) {
    if (count++ === most) return text.slice(0, index);
  }
  return text;
}

/**
 * Splits a text into visible characters. Creates the segmenter on use, because the first one loads slowly.
 */
const splitIntoCharacters = (text: string) => new Intl.Segmenter().segment(text);

function toBytes(text: string, encoding: Encoding): Uint8Array<ArrayBuffer> {
  switch (encoding) {
    case 'hex':
      return readHex(text);
    case 'base64':
      return fromBinaryText(atob(text));
    case 'binary':
      return fromBinaryText(text);
    case 'utf8':
      return new Uint8Array(new TextEncoder().encode(text));
  }
}

/** Converts hexadecimal text to bytes. Stops at the first pair that is not hexadecimal. */
function readHex(text: string): Uint8Array<ArrayBuffer> {
  if (text.length % 2 !== 0) throw new Error('Illegal str: Length not a multiple of 2');
  const badDigit = text.search(/[^0-9a-fA-F]/);
  const bytes = new Uint8Array(Math.floor((badDigit < 0 ? text.length : badDigit) / 2));
  for (let i = 0; i < bytes.length; i++) {
    bytes[i] = Number.parseInt(text.slice(2 * i, 2 * i + 2), 16);
  }
  return bytes;
}

function fromBinaryText(text: string): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(text.length);
  for (let i = 0; i < text.length; i++) {
    bytes[i] = text.charCodeAt(i);
  }
  return bytes;
}

function toBinaryText(bytes: Uint8Array): string {
  let text = '';
  for (let i = 0; i < bytes.length; i += CHARACTERS_AT_ONCE) {
    text += String.fromCharCode(...bytes.subarray(i, i + CHARACTERS_AT_ONCE));
  }
  return text;
}

/** Replaces the middle of a long text by `separator`. Counts visible characters, so that no emoji is cut. */
export function collapseString(
  text: string,
  leading = 6,
  trailing = 4,
  hasSpaces = false,
  separator = '…',
): string {
  const limit = leading + trailing + 1 + (hasSpaces ? 2 : 0);
  const characters = Array.from(splitIntoCharacters(text), ({ segment }) => segment);
  if (characters.length <= limit) return text;
  const middle = hasSpaces ? ` ${separator} ` : separator;
  const end = characters.slice(characters.length - trailing);
  return [...characters.slice(0, leading), middle, ...end].join('');
}
