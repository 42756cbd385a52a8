/**
 * The records of a bucket, which is a part of a configuration object. A record that is missing in the list
 * counts as deleted at the date `floor`.
 */
import { NO_BYTES, type Reader } from '../crypto/bytes';
import { bytesOfKey, compareKeys, keyOf } from './key';
import {
  type ConfigRecord,
  detach,
  EXISTENCE,
  exists,
  type Field,
  isSameRecord,
  joinRecords,
  latestDate,
  sizeOfRecord,
} from './record';
import { sizeOfInt, Writer } from './writer';

export class Content {
  /** The size of all records in bytes. Null after a change, until it is next needed. */
  private size: number | null = null;
  private packed: Uint8Array | null = null;

  private constructor(
    private lowest: number,
    private readonly records: Map<string, ConfigRecord>,
  ) {}

  static empty(floor = 0): Content {
    return new Content(floor, new Map());
  }

  /** Decodes the result of `pack`. Throws if the data is invalid or not in the right order. */
  static read(reader: Reader): Content {
    const floor = reader.int();
    const records = new Map<string, ConfigRecord>();
    let previous: string | null = null;
    for (let left = reader.int(); left > 0; left--) {
      const key = keyOf(reader.blob());
      const record = readRecord(reader);
      if ((previous !== null && key <= previous) || !isListed(record, floor)) {
        throw new Error('malformed data: records out of order');
      }
      records.set(key, record);
      previous = key;
    }
    return new Content(floor, records);
  }

  get floor(): number {
    return this.lowest;
  }

  get isEmpty(): boolean {
    return this.records.size === 0 && this.lowest === 0;
  }

  get count(): number {
    return this.records.size;
  }

  /** Returns the length of the result of `pack` without computing that result. */
  get packedSize(): number {
    if (this.size === null) {
      this.size = 0;
      for (const [key, record] of this.records) {
        this.size += sizeOfRecord(key, record);
      }
    }
    return sizeOfInt(this.lowest) + sizeOfInt(this.records.size) + this.size;
  }

  /**
   * Returns the record of this key. For an unknown key, returns an empty record that is marked as deleted.
   */
  get(key: string): ConfigRecord {
    return this.records.get(key) ?? { gone: this.lowest, fields: [] };
  }

  has(key: string): boolean {
    return this.records.has(key);
  }

  entries(): IterableIterator<[string, ConfigRecord]> {
    return this.records.entries();
  }

  set(key: string, record: ConfigRecord): void {
    if (isListed(record, this.lowest)) {
      this.records.set(key, record);
    } else {
      this.records.delete(key);
    }
    this.size = null;
    this.packed = null;
  }

  growthBy(key: string, record: ConfigRecord): number {
    const old = this.records.get(key);
    return sizeOfRecord(key, record) - (old ? sizeOfRecord(key, old) : 0);
  }

  /** Merges both contents. Returns this object itself if the other one contains nothing new. */
  join(other: Content): Content {
    const floor = Math.max(this.lowest, other.lowest);
    const joined = new Map<string, ConfigRecord>();
    let isNew = floor !== this.lowest;
    const take = (key: string) => {
      const ours = this.get(key);
      const record = joinRecords(ours, other.get(key));
      const isUnchanged = isSameRecord(record, ours);
      if (isListed(record, floor)) {
        // Copy the record. Otherwise the bytes of the whole message would stay in memory. Don't copy the
        // records of the first message, since almost all of them are used.
        joined.set(key, isUnchanged ? ours : this.records.size > 0 ? detach(record) : record);
        isNew ||= !isUnchanged || !this.records.has(key);
      } else {
        isNew ||= this.records.has(key);
      }
    };
    for (const key of this.records.keys()) {
      take(key);
    }
    for (const key of other.records.keys()) {
      if (!this.records.has(key)) {
        take(key);
      }
    }
    return isNew ? new Content(floor, joined) : this;
  }

  equals(other: Content): boolean {
    if (this.lowest !== other.lowest || this.records.size !== other.records.size) return false;
    for (const [key, record] of this.records) {
      const theirs = other.records.get(key);
      if (!theirs || !isSameRecord(record, theirs)) return false;
    }
    return true;
  }

  /**
   * Drops the oldest traces, so that only `limit` are left. A trace is the key and the date of a deleted
   * record. Sets `floor` to the newest date of a dropped trace. Returns false if none was dropped.
   */
  capTraces(limit: number): boolean {
    if (this.records.size <= limit) return false;
    const traces = [...this.records].filter(([, record]) => !exists(record));
    if (traces.length <= limit) return false;
    const dates = traces.map(([, record]) => latestDate(record)).sort((a, b) => b - a);
    this.lowest = dates[limit];
    for (const [key, record] of traces) {
      if (!isListed(record, this.lowest)) {
        this.records.delete(key);
      }
    }
    this.size = null;
    this.packed = null;
    return true;
  }

  filter(isMeant: (key: string) => boolean): Content {
    return new Content(this.lowest, new Map([...this.records].filter(([key]) => isMeant(key))));
  }

  /**
   * Returns what a new device adds to the `stored` records in its first merge: the records that are missing
   * there, and from all others the fields and deletions for which `isDecision` returns true.
   */
  pickForFirstMerge(
    stored: Content,
    isDecision: (field: Field, record: ConfigRecord) => boolean,
  ): Content {
    const picked = new Map<string, ConfigRecord>();
    for (const [key, record] of this.records) {
      if (exists(record)) {
        const isDecided = (field: Field) => field.number !== EXISTENCE && isDecision(field, record);
        const decided = { gone: 0, fields: record.fields.filter(isDecided) };
        picked.set(key, stored.has(key) ? decided : record);
      } else if (isDecision({ number: EXISTENCE, date: record.gone, value: NO_BYTES }, record)) {
        picked.set(key, record);
      }
    }
    return new Content(0, picked);
  }

  /** Encodes the records. Caches the result until something changes. */
  pack(): Uint8Array {
    if (!this.packed) {
      const writer = new Writer(this.packedSize).int(this.lowest);
      const sorted = [...this.records].sort(([a], [b]) => compareKeys(a, b));
      writer.list(sorted, ([key, record]) => {
        writer.blob(bytesOfKey(key)).int(record.gone);
        writer.list(record.fields, ({ number, date, value }) => {
          writer.int(number).int(date).blob(value);
        });
      });
      this.packed = writer.finish();
    }
    return this.packed;
  }
}

/**
 * Returns true if the list has to contain the record. A record that is missing in the list counts as deleted
 * at the date `floor`. So only later deletions have to be listed.
 */
function isListed(record: ConfigRecord, floor: number): boolean {
  return exists(record) || latestDate(record) > floor;
}

function readRecord(reader: Reader): ConfigRecord {
  const gone = reader.int();
  const fields: Field[] = [];
  for (let left = reader.int(); left > 0; left--) {
    const number = reader.int();
    const date = reader.int();
    const value = reader.blob();
    if (date <= gone || (fields.length > 0 && number <= fields[fields.length - 1].number)) {
      throw new Error('malformed data: fields out of order');
    }
    fields.push({ number, date, value: value.length > 0 ? value : NO_BYTES });
  }
  return { gone, fields };
}
