/*
 * Holds times whose unit may be unknown and makes them comparable. The constructor settles the
 * unit once, from the caller or from the size of the number, and rejects values beyond the limit
 * of that unit. The comparisons go through `ms()`, so the two sides may have different units.
 */
import { type LongOrNumber, longOrNumberToNumber } from './long_or_number_to_number';

/** The latest valid time, in October 2096. A greater number is a time in milliseconds. */
const MAX_TIMESTAMP_SECONDS = 4_000_000_000;
const MAX_TIMESTAMP_MS = MAX_TIMESTAMP_SECONDS * 1000;

type Unit = 'seconds' | 'ms';

/** A time in seconds or milliseconds. Some clients send seconds where others send milliseconds. */
export class Timestamp {
  readonly value: number;
  readonly type: Unit;

  constructor({
    value,
    allowZero = true,
    expectedUnit,
  }: {
    value: LongOrNumber;
    allowZero?: boolean;
    expectedUnit?: Unit;
  }) {
    this.value = longOrNumberToNumber(value);
    if (!allowZero && this.value === 0) {
      throw new Error('Invalid timestamp (zero and was explicitly forbidden)');
    }
    // Without an expected unit, 1_700_000_000 is read as seconds and 1_700_000_000_000 as
    // milliseconds.
    this.type = expectedUnit ?? inferUnit(this.value);
    // 5_000_000_000 throws if seconds are expected, but passes as milliseconds if no unit is
    // given.
    if (this.value >= (this.type === 'seconds' ? MAX_TIMESTAMP_SECONDS : MAX_TIMESTAMP_MS)) {
      const expectation = expectedUnit ? ` (expected ${expectedUnit})` : '';
      throw new Error(`Invalid timestamp${expectation}: ${this.value}`);
    }
  }

  ms(): number {
    return this.type === 'ms' ? this.value : this.value * 1000;
  }

  seconds(): number {
    // Rounds down, so 1999 ms gives 1.
    return this.type === 'seconds' ? this.value : Math.floor(this.value / 1000);
  }

  isBefore(other: Timestamp): boolean {
    return this.ms() < other.ms();
  }

  isAfter(other: Timestamp): boolean {
    return this.ms() > other.ms();
  }

  isEqual(other: Timestamp): boolean {
    return this.ms() === other.ms();
  }

  isBeforeMs({ ms }: { ms: number }): boolean {
    // The unit must be given, because a small number such as 5000 would otherwise be taken for
    // seconds.
    return this.isBefore(new Timestamp({ value: ms, expectedUnit: 'ms' }));
  }

  isAfterMs({ ms }: { ms: number }): boolean {
    return this.isAfter(new Timestamp({ value: ms, expectedUnit: 'ms' }));
  }

  isEqualMs({ ms }: { ms: number }): boolean {
    return this.isEqual(new Timestamp({ value: ms, expectedUnit: 'ms' }));
  }

  isBeforeSeconds({ seconds }: { seconds: number }): boolean {
    return this.isBefore(new Timestamp({ value: seconds, expectedUnit: 'seconds' }));
  }

  isAfterSeconds({ seconds }: { seconds: number }): boolean {
    return this.isAfter(new Timestamp({ value: seconds, expectedUnit: 'seconds' }));
  }

  isEqualSeconds({ seconds }: { seconds: number }): boolean {
    return this.isEqual(new Timestamp({ value: seconds, expectedUnit: 'seconds' }));
  }
}

function inferUnit(value: number): Unit {
  return value < MAX_TIMESTAMP_SECONDS ? 'seconds' : 'ms';
}

/** Returns true for every value that could be a time, in seconds or milliseconds. */
export function isValidUnixTimestamp(value: unknown): value is number {
  // A `Date` reaches 8.64e15 ms, so values up to 8.64e12 pass. That includes present times in
  // milliseconds, although they are multiplied by 1000 here. `NaN` and `Infinity` fail.
  return typeof value === 'number' && value >= 0 && !Number.isNaN(new Date(value * 1000).getTime());
}

/** Converts milliseconds to whole seconds. */
export const toSeconds = (ms: number): number => Math.floor(ms / 1000);
