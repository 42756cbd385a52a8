/**
 * Recognises outdated values, so that they do not count as edits. The application saves whole records from
 * its database, which may still contain the values from before the latest merge.
 */
import { areEqual, NO_BYTES, type Reader } from '../crypto/bytes';
import type { Content } from './content';
import type { Edit } from './edit';
import { bytesOfKey, keyOf } from './key';
import { type ConfigRecord, EXISTENCE, exists, findField } from './record';
import type { Writer } from './writer';

const DELETION_MEMORY_SECONDS = 60;
const NO_RECORD: ConfigRecord = { gone: 0, fields: [] };

interface Memory {
  /** The time at which a merge deleted the record, or 0. */
  deletedAt: number;
  /**
   * For each field that a merge has changed: its value before that merge. The application's database may
   * still contain this value, and saving it again must not count as an edit. Later merges don't replace it.
   */
  values: Map<number, Uint8Array>;
}

export class Mirror {
  private memories = new Map<string, Memory>();

  constructor(
    private readonly isMirrored: (key: string, field: number) => boolean,
    private readonly onChange: () => void,
  ) {}

  /** Stores the values that a merge has replaced, to recognise them if the application saves them again. */
  noteMerge(before: Content, after: Content, now: number): void {
    for (const [key, record] of after.entries()) {
      const old = before.get(key);
      if (record !== old && exists(record)) {
        // The application may save an empty record before it knows of one that the merge has added.
        this.noteReplaced(key, exists(old) ? old : NO_RECORD, record);
      }
    }
    for (const [key, old] of before.entries()) {
      if (exists(old) && !exists(after.get(key))) {
        this.memories.delete(key);
        if (this.isMirrored(key, EXISTENCE)) {
          this.memories.set(key, { deletedAt: now, values: new Map() });
        }
      }
    }
  }

  wasJustDeleted(key: string, now: number): boolean {
    const memory = this.memories.get(key);
    return !!memory && isRecent(memory, now);
  }

  /**
   * Removes edits that would undo the last merge. Just after a merge, the application's database still
   * contains the old values, and may save them here again.
   */
  withoutLagging(key: string, edits: readonly Edit[]): readonly Edit[] {
    const values = this.memories.get(key)?.values;
    if (!values) return edits;
    return edits.filter(({ field, value, time }) => {
      const replaced = values.get(field);
      // Keep all edits with a time, because callers only pass newer ones.
      if (!time && replaced && areEqual(replaced, value)) return false;
      // The value is another one, so the database has been updated. Don't check this field any more.
      if (values.delete(field)) {
        this.onChange();
      }
      return true;
    });
  }

  forget(key: string): void {
    if (this.memories.delete(key)) {
      this.onChange();
    }
  }

  read(reader: Reader): void {
    for (let left = reader.int(); left > 0; left--) {
      const key = keyOf(reader.blob());
      const memory: Memory = { deletedAt: reader.int(), values: new Map() };
      for (let values = reader.int(); values > 0; values--) {
        memory.values.set(reader.int(), reader.blob());
      }
      this.memories.set(key, memory);
    }
  }

  write(writer: Writer, now: number): void {
    const kept = [...this.memories].filter(([, memory]) => {
      return memory.values.size > 0 || isRecent(memory, now);
    });
    this.memories = new Map(kept);
    writer.list(kept, ([key, { deletedAt, values }]) => {
      writer.blob(bytesOfKey(key)).int(deletedAt);
      writer.list([...values], ([field, value]) => writer.int(field).blob(value));
    });
  }

  private noteReplaced(key: string, old: ConfigRecord, record: ConfigRecord): void {
    const numbers = new Set([...old.fields, ...record.fields].map(field => field.number));
    numbers.delete(EXISTENCE); // This field always has the same value.
    const values = this.memories.get(key)?.values ?? new Map<number, Uint8Array>();
    for (const number of numbers) {
      const value = findField(old, number)?.value ?? NO_BYTES;
      const isReplaced = !areEqual(value, findField(record, number)?.value ?? NO_BYTES);
      if (isReplaced && !values.has(number) && this.isMirrored(key, number)) {
        values.set(number, value.slice());
      }
    }
    if (values.size > 0) {
      this.memories.set(key, { deletedAt: 0, values });
    }
  }
}

function isRecent({ deletedAt }: Memory, now: number): boolean {
  return Math.abs(now - deletedAt) < DELETION_MEMORY_SECONDS;
}
