import Long from 'long';

/** The type of 64-bit fields in decoded messages. */
export type LongOrNumber = Long | number;

/** Converts a 64-bit integer to a number. Throws if it is too large for an exact result. */
export function longOrNumberToNumber(value: LongOrNumber | string): number {
  if (typeof value === 'number' && !Number.isFinite(value)) return 0;
  const long = Long.fromValue(value);
  if (long.greaterThan(Number.MAX_SAFE_INTEGER)) {
    throw new Error('longOrNumberToNumber: value is too big');
  }
  return long.toNumber();
}
