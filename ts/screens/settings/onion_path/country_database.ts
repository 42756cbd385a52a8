/** Finds the country of an IPv4 address in a file of the MaxMind DB format. */

/**
 * The size in bytes of a node in the search tree. It has two records: one if the next bit of the address is
 * 0, and one if it is 1.
 */
const NODE_SIZE = 6;
const GAP_AFTER_TREE = 16;
const METADATA_MARK = [0xab, 0xcd, 0xef, ...new TextEncoder().encode('MaxMind.com')];
const utf8 = new TextDecoder();

/** Returns the two-letter country code, or undefined if the file doesn't contain the address. */
export type FindCountryCode = (ip: string) => string | undefined;

export function openCountryDatabase(file: Uint8Array): FindCountryCode {
  const metadataStart = findMetadataStart(file);
  const metadata = new Section(file, metadataStart).readAt(0) as Record<string, unknown>;
  if (metadata.record_size !== 24 || metadata.ip_version !== 4) {
    throw new Error('The countries are not in the format that is shipped');
  }
  const nodeCount = metadata.node_count as number;
  const data = new Section(file, nodeCount * NODE_SIZE + GAP_AFTER_TREE);
  return ip => {
    let record = 0;
    for (const bit of readBits(ip)) {
      record = readNumber(file, record * NODE_SIZE + bit * 3, 3);
      if (record >= nodeCount) break;
    }
    if (record <= nodeCount) return undefined;
    const country = data.readAt(record - nodeCount - GAP_AFTER_TREE);
    return (country as { country_code?: string }).country_code;
  };
}

function findMetadataStart(file: Uint8Array): number {
  let start = file.length;
  do start = file.lastIndexOf(METADATA_MARK[0], start - 1);
  while (start > 0 && METADATA_MARK.some((byte, index) => file[start + index] !== byte));
  if (start <= 0) throw new Error('The countries cannot be read');
  return start + METADATA_MARK.length;
}

function* readBits(ip: string): Generator<number> {
  for (const part of ip.split('.')) {
    for (let bit = 7; bit >= 0; bit -= 1) yield (Number(part) >> bit) & 1;
  }
}

function readNumber(file: Uint8Array, start: number, length: number): number {
  return file.subarray(start, start + length).reduce((sum, byte) => sum * 256 + byte, 0);
}

enum Type {
  Pointer = 1,
  Text = 2,
  Map = 7,
  List = 11,
}

/** Reads values from the data section. Repeated values are stored once, and referred to by pointers. */
class Section {
  private position = 0;

  constructor(
    private readonly file: Uint8Array,
    private readonly start: number,
  ) {}

  readAt(offset: number): unknown {
    this.position = this.start + offset;
    return this.read();
  }

  private read(): unknown {
    const control = this.take(1);
    const type = control >> 5 || this.take(1) + 7;
    if (type === Type.Pointer) return this.follow(control);
    const length = this.readLength(control & 31);
    if (type === Type.Map) {
      return Object.fromEntries(this.readSeveral(length, () => [this.read(), this.read()]));
    }
    if (type === Type.List) return this.readSeveral(length, () => this.read());
    if (type !== Type.Text) return this.take(length);
    this.position += length;
    return utf8.decode(this.file.subarray(this.position - length, this.position));
  }

  private follow(control: number): unknown {
    const size = (control >> 3) & 3;
    const high = size === 3 ? 0 : control & 7;
    const offset = high * 256 ** (size + 1) + this.take(size + 1) + [0, 2048, 526_336, 0][size];
    const next = this.position;
    const value = this.readAt(offset);
    this.position = next;
    return value;
  }

  /**
   * Returns the length of a value. Lengths up to 28 are stored in its first byte, longer ones in the bytes
   * after that.
   */
  private readLength(inControl: number): number {
    const more = inControl - 28;
    return more <= 0 ? inControl : this.take(more) + [29, 285, 65_821][more - 1];
  }

  private readSeveral<Value>(count: number, readOne: () => Value): Value[] {
    return Array.from({ length: count }, readOne);
  }

  private take(length: number): number {
    this.position += length;
    return readNumber(this.file, this.position - length, length);
  }
}
