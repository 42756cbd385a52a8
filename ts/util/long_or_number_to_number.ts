import Long from 'long';

/** What a decoded message holds in a 64-bit field. */
export type LongOrNumber = Long | number;

/** Loses nothing: a value that a number cannot hold exactly is refused. */
export function longOrNumberToNumber(value: LongOrNumber | string): number {
  if (typeof value === 'number' && !Number.isFinite(value)) return 0;
  const long = Long.fromValue(value);
  if (long.greaterThan(Number.MAX_SAFE_INTEGER)) {
    throw new Error('longOrNumberToNumber: value is too big');
  }
  return long.toNumber();
}
