import type { Reader } from '../crypto/bytes';
import { derive } from '../crypto/keys';
import { Bucket } from './bucket';
import { Content } from './content';
import { bytesOfKey } from './key';
import type { Writer } from './writer';

const MAX_BITS = 8;

/**
 * A part of an object's records. The key of each record is hashed to a number from 0 to 255. These numbers
 * are divided into 2^`bits` equal parts. For example, `index` 0 of `bits` 1 means the numbers from 0 to 127.
 */
export interface Range {
  bits: number;
  index: number;
}

/** Distributes an object's records over buckets, so that a change needs only one small message. */
export class Buckets {
  private bits = 0;
  private list = [new Bucket(Content.empty())];
  /**
   * Caches the number from 0 to 255 to which each key is hashed. It decides which bucket the key belongs to.
   */
  private readonly places = new Map<string, number>();

  constructor(private readonly secret: Uint8Array) {}

  get all(): readonly Bucket[] {
    return this.list;
  }

  of(key: string): Bucket {
    return this.list[this.indexOf(key, this.bits)];
  }

  rangeOf(bucket: Bucket): Range {
    return { bits: this.bits, index: this.list.indexOf(bucket) };
  }

  /** Returns the buckets in a range. The range must contain at least one whole bucket. */
  within({ bits, index }: Range): Bucket[] {
    const width = 2 ** (this.bits - bits);
    return this.list.slice(index * width, (index + 1) * width);
  }

  /**
   * Returns the records of a message that belong to `bucket`. A message from before the last split also
   * contains records of other buckets.
   */
  part(received: Content, { bits }: Range, bucket: Bucket): Content {
    return bits === this.bits ? received : received.filter(key => this.of(key) === bucket);
  }

  splitTo(bits: number): void {
    while (this.bits < bits) {
      this.bits++;
      this.list = this.list.flatMap(bucket =>
        bucket.split(key => this.indexOf(key, this.bits) % 2 === 1),
      );
    }
  }

  /** Splits buckets that are too large. Returns true if there were any. */
  splitLarge(maxBytes: number): boolean {
    const before = this.bits;
    const isLarge = ({ content }: Bucket) => content.packedSize > maxBytes && content.count > 1;
    while (this.bits < MAX_BITS && this.list.some(isLarge)) {
      this.splitTo(this.bits + 1);
    }
    return this.bits > before;
  }

  read(reader: Reader): void {
    this.bits = readBits(reader);
    this.list = Array.from({ length: 2 ** this.bits }, () => Bucket.read(reader));
  }

  write(writer: Writer): void {
    writer.byte(this.bits);
    this.list.forEach(bucket => void bucket.write(writer));
  }

  private indexOf(key: string, bits: number): number {
    if (bits === 0) return 0;
    let place = this.places.get(key);
    if (place === undefined) {
      place = derive(this.secret, 'bucket', bytesOfKey(key))[0];
      this.places.set(key, place);
    }
    return place >> (MAX_BITS - bits);
  }
}

export function readRange(reader: Reader): Range {
  const bits = readBits(reader);
  const index = reader.byte();
  if (index >= 2 ** bits) throw new Error('malformed data: no such bucket');
  return { bits, index };
}

function readBits(reader: Reader): number {
  const bits = reader.byte();
  if (bits > MAX_BITS) throw new Error('malformed data: too many buckets');
  return bits;
}
