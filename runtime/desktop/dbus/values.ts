/**
 * Converts values to the binary format of D-Bus and back. Lists and records are arrays, lists of bytes are
 * `Uint8Array`s, tables are `Map`s, and 64-bit numbers are `bigint`s. Writes little-endian numbers and reads both
 * byte orders.
 */
import { getAlignment, parseSignature, type Type } from './signature';

/** A value together with its D-Bus type. */
export class Variant<Value = unknown> {
  constructor(
    readonly signature: string,
    readonly value: Value,
  ) {}
}

/**
 * `write` takes `never`, so that one table can hold writers for numbers, bigints and booleans, and
 * the caller has to cast. It gets no byte order, because writing is always little-endian.
 */
type NumberFormat = {
  size: 1 | 2 | 4 | 8;
  read: (view: DataView, at: number, isLittle: boolean) => unknown;
  write: (view: DataView, at: number, value: never) => void;
};

const NUMBERS: Record<string, NumberFormat> = {
  y: {
    size: 1,
    read: (view, at) => view.getUint8(at),
    write: (view, at, value) => view.setUint8(at, value),
  },
  b: {
    size: 4,
    read: (view, at, isLittle) => view.getUint32(at, isLittle) !== 0,
    write: (view, at, value) => view.setUint32(at, value ? 1 : 0, true),
  },
  n: {
    size: 2,
    read: (view, at, isLittle) => view.getInt16(at, isLittle),
    write: (view, at, value) => view.setInt16(at, value, true),
  },
  q: {
    size: 2,
    read: (view, at, isLittle) => view.getUint16(at, isLittle),
    write: (view, at, value) => view.setUint16(at, value, true),
  },
  i: {
    size: 4,
    read: (view, at, isLittle) => view.getInt32(at, isLittle),
    write: (view, at, value) => view.setInt32(at, value, true),
  },
  u: {
    size: 4,
    read: (view, at, isLittle) => view.getUint32(at, isLittle),
    write: (view, at, value) => view.setUint32(at, value, true),
  },
  x: {
    size: 8,
    read: (view, at, isLittle) => view.getBigInt64(at, isLittle),
    write: (view, at, value) => view.setBigInt64(at, value, true),
  },
  t: {
    size: 8,
    read: (view, at, isLittle) => view.getBigUint64(at, isLittle),
    write: (view, at, value) => view.setBigUint64(at, value, true),
  },
  d: {
    size: 8,
    read: (view, at, isLittle) => view.getFloat64(at, isLittle),
    write: (view, at, value) => view.setFloat64(at, value, true),
  },
};
NUMBERS.h = NUMBERS.u;

/**
 * Alignment counts from the start of the result, so it holds in a message only if the result is
 * placed at a multiple of 8 there.
 */
export function writeValues(signature: string, values: unknown[]): Uint8Array {
  const writer = new Writer();
  writer.writeAll(parseSignature(signature), values);
  return writer.take();
}

export function readValues(signature: string, bytes: Uint8Array, isLittleEndian = true): unknown[] {
  const reader = new Reader(bytes, isLittleEndian);
  return parseSignature(signature).map(type => reader.read(type));
}

class Writer {
  private bytes = new Uint8Array(256);
  private view = new DataView(this.bytes.buffer);
  private length = 0;

  take(): Uint8Array {
    // This is a view of the working buffer, not a copy. `writeValues` drops the writer afterwards,
    // so no later write can change the result.
    return this.bytes.subarray(0, this.length);
  }

  write(type: Type, value: unknown): void {
    this.align(getAlignment(type));
    if ('item' in type) this.writeList(type.item, value);
    else if ('fields' in type) this.writeAll(type.fields, value as unknown[]);
    else if (type.code === 'v') {
      const { signature, value: inner } = value as Variant;
      this.writeText(signature, 'g');
      // Only the first type in the signature is used, so a variant holds one value. Several values
      // need a record, such as "(ii)".
      this.write(parseSignature(signature)[0], inner);
    } else if ('sog'.includes(type.code)) this.writeText(value as string, type.code);
    else {
      const { size, write } = NUMBERS[type.code];
      // Reserve before reading `this.view`, because growing the buffer replaces the view.
      const at = this.reserve(size);
      write(this.view, at, value as never);
    }
  }

  writeAll(types: Type[], values: unknown[]): void {
    for (const [index, type] of types.entries()) this.write(type, values[index]);
  }

  private writeText(text: string, code: string): void {
    // Remove zero bytes. The bus would close the connection if a text contained one.
    const bytes = new TextEncoder().encode(text.replaceAll('\0', ''));
    if (code === 'g') this.bytes[this.reserve(1)] = bytes.length;
    else {
      const at = this.reserve(4);
      this.view.setUint32(at, bytes.length, true);
    }
    // Texts have their length in front and a zero byte at the end.
    const at = this.reserve(bytes.length + 1);
    this.bytes.set(bytes, at);
  }

  private writeList(item: Type, value: unknown): void {
    // The length is known only after the entries are written, so its place is kept as an offset,
    // which stays valid when the buffer grows. The length leaves out the padding before the first
    // entry: a list of one "t" at offset 0 has its length at 0, its entry at 8, and states 8
    // bytes.
    const lengthAt = this.reserve(4);
    this.align(getAlignment(item));
    const start = this.length;
    // Bytes are copied in one step. Other values are iterated, and a `Map` then yields pairs of
    // key and value, which fit the two fields of a table entry.
    if (value instanceof Uint8Array) {
      const at = this.reserve(value.length);
      this.bytes.set(value, at);
    } else for (const entry of value as Iterable<unknown>) this.write(item, entry);
    this.view.setUint32(lengthAt, this.length - start, true);
  }

  private align(size: number): void {
    // The padding needs no write of its own, because new buffers are filled with zeros and
    // `length` never goes back.
    this.reserve((size - (this.length % size)) % size);
  }

  /**
   * Claims `size` bytes and returns the offset of the first. If the buffer is too small, the new
   * one has twice the length needed: with 250 bytes in use, claiming 10 more allocates 520.
   */
  private reserve(size: number): number {
    const at = this.length;
    this.length += size;
    if (this.length > this.bytes.length) {
      const larger = new Uint8Array(this.length * 2);
      larger.set(this.bytes);
      this.bytes = larger;
      this.view = new DataView(larger.buffer);
    }
    return at;
  }
}

class Reader {
  private readonly view: DataView;
  private at = 0;

  constructor(
    private readonly bytes: Uint8Array,
    private readonly isLittle: boolean,
  ) {
    // `bytes` may be a part of a larger buffer, as the header and body of a message are, so the
    // view needs its offset and length.
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  }

  read(type: Type): unknown {
    this.align(getAlignment(type));
    if ('item' in type) return this.readList(type.item);
    if ('fields' in type) return type.fields.map(field => this.read(field));
    if (type.code === 'v') {
      const signature = this.readText('g');
      return new Variant(signature, this.read(parseSignature(signature)[0]));
    }
    if ('sog'.includes(type.code)) return this.readText(type.code);
    const { size, read } = NUMBERS[type.code];
    return read(this.view, this.skip(size), this.isLittle);
  }

  private readText(code: string): string {
    const length =
      code === 'g' ? this.bytes[this.skip(1)] : this.view.getUint32(this.skip(4), this.isLittle);
    // The extra byte is the zero at the end, which is skipped but not decoded.
    const start = this.skip(length + 1);
    return new TextDecoder().decode(this.bytes.subarray(start, start + length));
  }

  private readList(item: Type): unknown {
    const length = this.view.getUint32(this.skip(4), this.isLittle);
    this.align(getAlignment(item));
    const start = this.at;
    if (item.code === 'y') {
      // Copy the bytes, so that the result does not keep the whole message in memory.
      return new Uint8Array(this.bytes.subarray(start, this.skip(length) + length));
    }
    const entries: unknown[] = [];
    // The length counts bytes, not entries: 16 bytes of "t" give two entries.
    while (this.at < start + length) entries.push(this.read(item));
    // Each table entry was read as an array of key and value. If a key occurs twice, the last
    // value wins.
    return item.code === '{' ? new Map(entries as [unknown, unknown][]) : entries;
  }

  private align(size: number): void {
    // Rounds the position up, for example from 13 to 16 if `size` is 8.
    this.at = Math.ceil(this.at / size) * size;
  }

  private skip(size: number): number {
    const { at } = this;
    this.at += size;
    return at;
  }
}
