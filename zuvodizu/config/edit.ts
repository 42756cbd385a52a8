import { areEqual, NO_BYTES } from '../crypto/bytes';
import {
  type ConfigRecord,
  EXISTENCE,
  exists,
  type Field,
  findField,
  isGreaterValue,
  latestDate,
  withFields,
} from './record';
import { numberValue } from './values';

export interface Edit {
  /** The number of the field. Field 0 is only written when the record is created, or with `isAlwaysWritten`. */
  field: number;
  value: Uint8Array;
  /**
   * The field's date in seconds, if it is not the current time. For values with a time of their own, such as
   * that of a profile's last update.
   */
  time?: number;
  /** If true, writes the value even if it is unchanged, so that it gets a new date. */
  isAlwaysWritten?: boolean;
  /** The new value gets a later date than this one, which is in seconds. */
  after?: number;
}

const MAX_SECONDS_AHEAD = 86_400;

/**
 * Changes the record, or returns the old one if the edits change nothing. Each new value gets a later date
 * than the one it replaces. So clocks only matter if two devices edit the same field without knowing of each
 * other.
 */
export function editRecord(old: ConfigRecord, edits: readonly Edit[], now: number): ConfigRecord {
  return exists(old) ? changeRecord(old, edits, now) : createRecord(old, edits, now);
}

/**
 * Deletes a record. If the field `keptField` was emptied before, keeps the time of that. A device that has
 * set this field can then tell whether it did so before or after that time.
 */
export function eraseRecord(old: ConfigRecord, now: number, keptField?: number): ConfigRecord {
  const gone = Math.max(now, latestDate(old));
  const removed = old.fields.filter(
    ({ number, value }) => number === keptField && value.length === 0,
  );
  return {
    gone,
    fields: removed.map(({ number, date }) => ({
      number,
      date: gone + 1,
      value: numberValue(date),
    })),
  };
}

function changeRecord(old: ConfigRecord, edits: readonly Edit[], now: number): ConfigRecord {
  const written = edits
    .filter(({ field, value, isAlwaysWritten }) => {
      const stored = findField(old, field)?.value ?? NO_BYTES;
      return isAlwaysWritten || (field !== EXISTENCE && !areEqual(value, stored));
    })
    .map(edit => writeField(edit, old, old.fields[0].date, now));
  return written.length > 0 ? withFields(old, written) : old;
}

/**
 * Creates a record. If it existed before and was deleted, clears the fields that other devices have written
 * without knowing of the deletion.
 */
function createRecord(old: ConfigRecord, edits: readonly Edit[], now: number): ConfigRecord {
  const birth = edits.find(({ field }) => field === EXISTENCE) ?? {
    field: EXISTENCE,
    value: NO_BYTES,
  };
  const born = Math.max(dateOf(birth, now), old.gone + 1);
  if (born > Number.MAX_SAFE_INTEGER) throw new Error('this was deleted for ever');
  const given = edits.filter(({ field, value }) => field !== EXISTENCE && value.length > 0);
  const cleared = old.fields
    .filter(({ number }) => !given.some(({ field }) => field === number))
    .map(({ number }) => ({ field: number, value: NO_BYTES }));
  return withFields(old, [
    { number: EXISTENCE, date: born, value: birth.value },
    ...[...given, ...cleared].map(edit => writeField(edit, old, born, now)),
  ]);
}

function writeField(edit: Edit, old: ConfigRecord, born: number, now: number): Field {
  const { field: number, value, time, after = 0 } = edit;
  const replaced = findField(old, number);
  // Devices keep the value with the later date or, if the dates are equal, the greater value. So the new
  // value needs a later date than the old one, unless it has a time of its own and is greater.
  const wins = !!time && !!replaced && isGreaterValue(value, replaced.value);
  const earliest = replaced ? replaced.date + (wins ? 0 : 1) : old.gone + 1;
  // A value with its own time may be older than the record. So if two devices create the same record, the
  // newer value wins, no matter which device was first.
  const date = Math.max(dateOf(edit, now), time ? 0 : born, earliest, after + 1);
  return { number, date: Math.min(date, Number.MAX_SAFE_INTEGER), value };
}

function dateOf({ time }: Edit, now: number): number {
  return time ? Math.min(Math.floor(time), now + MAX_SECONDS_AHEAD) : now;
}
