import { type Part, toBytes } from '../crypto/bytes';

/** How many bytes `int` takes for a number. */
export function sizeOfInt(value: number): number {
  let size = 1;
  for (let limit = 1; value >= limit; limit *= 256) {
    size++;
  }
  return size;
}

export function sizeOfBlob(length: number): number {
  return sizeOfInt(length) + length;
}

/**
 * Encodes values in the same format as the functions `int` and `blob`, but into one buffer. With an array for
 * each value, a large object would take too long.
 */
export class Writer {
  private buffer: Uint8Array;
  private length = 0;

  constructor(expectedSize = 1024) {
    this.buffer = new Uint8Array(expectedSize);
  }

  byte(value: number): this {
    this.reserve(1);
    this.buffer[this.length++] = value;
    return this;
  }

  int(value: number): this {
    const digits = sizeOfInt(value) - 1;
    this.reserve(1 + digits);
    this.buffer[this.length++] = digits;
    for (let i = digits - 1, rest = value; i >= 0; i--, rest = Math.floor(rest / 256)) {
      this.buffer[this.length + i] = rest % 256;
    }
    this.length += digits;
    return this;
  }

  bytes(bytes: Uint8Array): this {
    this.reserve(bytes.length);
    this.buffer.set(bytes, this.length);
    this.length += bytes.length;
    return this;
  }

  blob(part: Part): this {
    const bytes = toBytes(part);
    return this.int(bytes.length).bytes(bytes);
  }

  list<T>(items: readonly T[], write: (item: T) => void): this {
    this.int(items.length);
    items.forEach(write);
    return this;
  }

  finish(): Uint8Array {
    return this.buffer.slice(0, this.length);
  }

  private reserve(size: number): void {
    if (this.length + size > this.buffer.length) {
      const larger = new Uint8Array(Math.max(2 * this.buffer.length, this.length + size));
      larger.set(this.buffer.subarray(0, this.length));
      this.buffer = larger;
    }
  }
}
