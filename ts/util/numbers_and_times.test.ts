/*
 * Tests the conversions of 64-bit integers, the units and limits of timestamps, and the detection
 * of clock jumps. The clock test replaces both time sources with variables, so it needs no
 * waiting.
 */
import Long from 'long';
import { expect, test } from 'vitest';
import { longOrNumberToNumber } from './long_or_number_to_number';
import { bigIntToLong, longToBigInt } from './numbers';
import { isValidUnixTimestamp, Timestamp } from './timestamp';
import { WallClock } from './wall_clock_listener';

test('converts 64-bit integers to numbers only if the result is exact', () => {
  const largest = Number.MAX_SAFE_INTEGER;
  expect(longOrNumberToNumber(Long.fromNumber(largest))).toBe(largest);
  // The first and the last value are both 2 ** 53, the first integer beyond the exact range, once
  // as a number and once as text.
  for (const value of [largest + 1, Long.MAX_UNSIGNED_VALUE, '9007199254740992']) {
    expect(() => longOrNumberToNumber(value)).toThrow('longOrNumberToNumber: value is too big');
  }
  // Fractions are cut towards zero, and values that are not finite become 0.
  expect([1.9, -1.9, Number.NaN, Infinity, -Infinity].map(longOrNumberToNumber)).toEqual([
    1, -1, 0, 0, 0,
  ]);
  // Includes both ends of the signed 64-bit range. The lowest value has no positive counterpart in
  // it, so negating it must leave it unchanged.
  for (const value of [0n, 10n ** 9n, -(10n ** 9n), 2n ** 63n - 1n, -(2n ** 63n)]) {
    expect(longToBigInt(bigIntToLong(value))).toBe(value);
  }
});

test('Timestamp uses the given unit, or infers it from the value', () => {
  // Without a unit, 3,999,999,999 still counts as seconds, but 4,000,000,000 as milliseconds.
  // Milliseconds are rounded down to whole seconds.
  const cases: Array<[value: number, ms: number, seconds: number]> = [
    [1_700_000_000, 1_700_000_000_000, 1_700_000_000],
    [1_700_000_000_123, 1_700_000_000_123, 1_700_000_000],
    [3_999_999_999, 3_999_999_999_000, 3_999_999_999],
    [4_000_000_000, 4_000_000_000, 4_000_000],
    [-5, -5000, -5],
  ];
  for (const [value, ms, seconds] of cases) {
    const time = new Timestamp({ value });
    expect([time.ms(), time.seconds()]).toEqual([ms, seconds]);
  }

  // The limits themselves are refused: 4e9 for seconds and 4e12 for milliseconds.
  const refused: Array<[ConstructorParameters<typeof Timestamp>[0], string]> = [
    [{ value: 4e12 }, 'Invalid timestamp: 4000000000000'],
    [{ value: 4e9, expectedUnit: 'seconds' }, 'Invalid timestamp (expected seconds): 4000000000'],
    [{ value: 4e12, expectedUnit: 'ms' }, 'Invalid timestamp (expected ms): 4000000000000'],
    [{ value: 0, allowZero: false }, 'Invalid timestamp (zero and was explicitly forbidden)'],
  ];
  for (const [options, message] of refused) {
    expect(() => new Timestamp(options)).toThrow(message);
  }
  const time = new Timestamp({ value: 1_700_000_000 });
  expect(time.isEqualMs({ ms: 1_700_000_000_000 })).toBe(true);
  expect(time.isBeforeSeconds({ seconds: 1_700_000_001 })).toBe(true);
  expect([-1, '5', Number.NaN, 1e300, 0, Date.now()].map(isValidUnixTimestamp)).toEqual([
    false,
    false,
    false,
    false,
    true,
    true,
  ]);
});

test('after the clock was set or the computer has slept, reports the jump of the clock once', () => {
  let [now, steadyNow] = [1_700_000_000_000, 0];
  const clock = new WallClock(
    () => now,
    () => steadyNow,
  );
  // Each pair holds the steps of the wall clock and of the steady clock. Their difference is the
  // jump: -50,000 - 10,000 gives -60,000, while 60,300 - 60,000 is only 300 and is reported as 0.
  const jumps = [
    [10_000, 10_000],
    // Small corrections by a time server.
    [60_300, 60_000],
    [-50_000, 10_000],
    [10_000, 10_000],
    // The computer was asleep: the wall clock went on, the steady clock did not.
    [3_600_000, 0],
    [10_000, 10_000],
  ].map(([step, steadyStep]) => {
    now += step;
    steadyNow += steadyStep;
    return clock.readJump();
  });
  // The 0 after each jump shows that a reading becomes the base for the next one.
  expect(jumps).toEqual([0, 0, -60_000, 0, 3_600_000, 0]);
});
