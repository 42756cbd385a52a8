/**
 * A record consists of dated fields. Merging versions of a record always has the same result, in any order
 * and grouping, and even if some are merged repeatedly.
 */
import { compareBytes } from '../crypto/bytes';
import { sizeOfBlob, sizeOfInt } from './writer';

export interface Field {
  readonly number: number;
  /** Unix seconds. */
  readonly date: number;
  readonly value: Uint8Array;
}

/** Records are immutable. A change creates a new one. */
export interface ConfigRecord {
  /** When the record was last deleted. Older fields are ignored. */
  readonly gone: number;
  /** Sorted by number. */
  readonly fields: readonly Field[];
}

/** Every record that exists has a field with this number. */
export const EXISTENCE = 0;

export function exists(record: ConfigRecord): boolean {
  return record.fields.length > 0 && record.fields[0].number === EXISTENCE;
}

export function findField(record: ConfigRecord, number: number): Field | undefined {
  return record.fields.find(field => field.number === number);
}

export function latestDate(record: ConfigRecord): number {
  return record.fields.reduce((latest, field) => Math.max(latest, field.date), record.gone);
}

/**
 * Returns true if field `a` wins against `b`. At equal dates the longer value wins, then the greater bytes.
 */
function isLater(a: Field, b: Field): boolean {
  return a.date === b.date ? isGreaterValue(a.value, b.value) : a.date > b.date;
}

export function isGreaterValue(a: Uint8Array, b: Uint8Array): boolean {
  return a.length === b.length ? compareBytes(a, b) > 0 : a.length > b.length;
}

export function joinRecords(a: ConfigRecord, b: ConfigRecord): ConfigRecord {
  const gone = Math.max(a.gone, b.gone);
  const fields: Field[] = [];
  let i = 0;
  let j = 0;
  while (i < a.fields.length || j < b.fields.length) {
    const ours: Field | undefined = a.fields[i];
    const theirs: Field | undefined = b.fields[j];
    let later: Field;
    if (!theirs || (ours && ours.number < theirs.number)) {
      later = ours;
      i++;
    } else if (!ours || theirs.number < ours.number) {
      later = theirs;
      j++;
    } else {
      later = isLater(theirs, ours) ? theirs : ours;
      i++;
      j++;
    }
    if (later.date > gone) {
      fields.push(later);
    }
  }
  return { gone, fields };
}

export function isSameRecord(a: ConfigRecord, b: ConfigRecord): boolean {
  return (
    a === b ||
    (a.gone === b.gone &&
      a.fields.length === b.fields.length &&
      a.fields.every((field, i) => isSameField(field, b.fields[i])))
  );
}

/** Returns the record with some fields replaced or added. */
export function withFields(record: ConfigRecord, written: readonly Field[]): ConfigRecord {
  const kept = record.fields.filter(
    field => !written.some(({ number }) => number === field.number),
  );
  return {
    gone: record.gone,
    fields: [...kept, ...written].sort((a, b) => a.number - b.number),
  };
}

/**
 * Copies the values of a record that was read from a message. Otherwise they would keep the bytes of the
 * whole message in memory.
 */
export function detach(record: ConfigRecord): ConfigRecord {
  const fields = record.fields.map(field => ({ ...field, value: field.value.slice() }));
  return { gone: record.gone, fields };
}

export function sizeOfRecord(key: string, record: ConfigRecord): number {
  let size = sizeOfBlob(key.length) + sizeOfInt(record.gone) + sizeOfInt(record.fields.length);
  for (const { number, date, value } of record.fields) {
    size += sizeOfInt(number) + sizeOfInt(date) + sizeOfBlob(value.length);
  }
  return size;
}

function isSameField(a: Field, b: Field): boolean {
  return (
    a === b || (a.number === b.number && a.date === b.date && compareBytes(a.value, b.value) === 0)
  );
}
