/**
 * Encodes everything that the library stores, signs or sends. Each value has only one encoding, and the
 * reader rejects any other, so equal state always has equal bytes.
 */

/** Texts are encoded as UTF-8. */
export type Part = Uint8Array | string;

export const NO_BYTES = new Uint8Array(0);

const encoder = new TextEncoder();
const decoder = new TextDecoder('utf-8', { ignoreBOM: true });
const HEX = Array.from({ length: 256 }, (_, byte) => byte.toString(16).padStart(2, '0'));

/** Encodes a whole number from 0 to 2^53 − 1: one byte n, then the number in n bytes, highest byte first. */
export function int(value: number): Uint8Array {
  if (!Number.isSafeInteger(value) || value < 0) {
    throw new Error('not a whole number that can be written');
  }
  const digits: number[] = [];
  for (let rest = value; rest > 0; rest = Math.floor(rest / 256)) {
    digits.push(rest % 256);
  }
  return Uint8Array.from([digits.length, ...digits.reverse()]);
}

/** Encodes bytes or a text: the length, then the bytes. */
export function blob(part: Part): Uint8Array {
  const bytes = toBytes(part);
  return concat(int(bytes.length), bytes);
}

/**
 * Joins the parts, and writes the length of each before it. So different lists of parts never have the same
 * bytes.
 */
export function pack(...parts: Part[]): Uint8Array {
  return concat(...parts.map(blob));
}

export function concat(...parts: Uint8Array[]): Uint8Array {
  const joined = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let offset = 0;
  for (const part of parts) {
    joined.set(part, offset);
    offset += part.length;
  }
  return joined;
}

/** Reads what the functions above write. Every method throws instead of reading past the end. */
export class Reader {
  private offset = 0;

  constructor(private readonly source: Uint8Array) {}

  get isAtEnd(): boolean {
    return this.offset === this.source.length;
  }

  int(): number {
    const length = this.byte();
    if (length > 7) throw new Error('malformed data: number too long');
    let value = 0;
    for (let i = 0; i < length; i++) {
      value = value * 256 + this.byte();
    }
    if (!Number.isSafeInteger(value) || (length > 0 && value < 256 ** (length - 1))) {
      throw new Error('malformed data: number out of range or with leading zeros');
    }
    return value;
  }

  blob(): Uint8Array {
    return this.bytes(this.int());
  }

  byte(): number {
    if (this.isAtEnd) throw new Error('malformed data: ends too early');
    return this.source[this.offset++];
  }

  /** Reads a list: the number of items, then each item. */
  list<T>(readItem: () => T): T[] {
    const items: T[] = [];
    for (let left = this.int(); left > 0; left--) {
      items.push(readItem());
    }
    return items;
  }

  /** Reads this many bytes. Returns a view of the source, not a copy. */
  bytes(length: number): Uint8Array {
    if (length > this.source.length - this.offset) {
      throw new Error('malformed data: ends too early');
    }
    this.offset += length;
    return this.source.subarray(this.offset - length, this.offset);
  }

  rest(): Uint8Array {
    return this.bytes(this.source.length - this.offset);
  }

  /** Checks that everything was read. Throws if there are more bytes. */
  end(): void {
    if (!this.isAtEnd) throw new Error('malformed data: too long');
  }
}

/** Returns a copy. Don't use `slice` for that: for buffers of Node.js it only returns a view. */
export function copyBytes(bytes: Uint8Array): Uint8Array {
  return new Uint8Array(bytes);
}

export function toBytes(part: Part): Uint8Array {
  return typeof part === 'string' ? encoder.encode(part) : part;
}

/** Decodes UTF-8. Never throws: invalid bytes become replacement characters. */
export function toText(bytes: Uint8Array): string {
  return decoder.decode(bytes);
}

export function toHex(bytes: Uint8Array): string {
  let hex = '';
  for (const byte of bytes) {
    hex += HEX[byte];
  }
  return hex;
}

export function fromHex(hex: string): Uint8Array {
  if (typeof hex !== 'string' || hex.length % 2 !== 0 || /[^0-9a-fA-F]/.test(hex)) {
    throw new Error('not a text of hexadecimal digits');
  }
  const bytes = new Uint8Array(hex.length / 2);
  for (let i = 0; i < bytes.length; i++) {
    bytes[i] = Number.parseInt(hex.slice(2 * i, 2 * i + 2), 16);
  }
  return bytes;
}

/**
 * Compares two arrays for sorting, by their first different byte or else by length. Don't use it for secrets,
 * since its duration depends on the content.
 */
export function compareBytes(a: Uint8Array, b: Uint8Array): number {
  const shared = Math.min(a.length, b.length);
  for (let i = 0; i < shared; i++) {
    if (a[i] !== b[i]) return a[i] - b[i];
  }
  return a.length - b.length;
}

export function areEqual(a: Uint8Array, b: Uint8Array): boolean {
  return a.length === b.length && compareBytes(a, b) === 0;
}
