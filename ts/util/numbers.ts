/*
 * Shortens numbers for display, limits them to a range, and converts between bigint and the two
 * 32-bit halves of a Long.
 */
import Long from 'long';

const LOW_HALF = 0xffffffffn;
const UNITS = [
  { letter: 'k', size: 1e3 },
  { letter: 'm', size: 1e6 },
  { letter: 'b', size: 1e9 },
  { letter: 't', size: 1e12 },
];

/** Returns a short form, such as "1.5k" for 1500. Returns "1m" instead of "1000k". */
export function abbreviateNumber(number: number, decimals = 2): string {
  const index = UNITS.findLastIndex(({ size }) => size <= number);
  if (index < 0) return String(number);
  const scale = 10 ** decimals;
  // Rounding can reach the next unit: 999,999 gives 1000 here, which the next line turns into
  // "1m".
  const shown = Math.round((number * scale) / UNITS[index].size) / scale;
  if (shown === 1000 && index < UNITS.length - 1) return `1${UNITS[index + 1].letter}`;
  return shown + UNITS[index].letter;
}

export function clampNumber(value: number, lower: number, upper: number): number {
  return Math.max(lower, Math.min(value, upper));
}

export function longOrNumberToBigInt(value: Long | number): bigint {
  return Long.isLong(value) ? longToBigInt(value) : numberToBigInt(value);
}

export function longToBigInt(value: Long): bigint {
  // The low half is a signed number. Without `>>> 0`, a negative one would set all the upper bits.
  return (BigInt(value.high) << 32n) | BigInt(value.low >>> 0);
}

export function numberToBigInt(value: number): bigint {
  // Throws a RangeError for fractions, NaN and infinities.
  return BigInt(value);
}

export function bigIntToLong(value: bigint, isUnsigned = false): Long {
  const size = value < 0n ? -value : value;
  // Splits the absolute value, so the sign is restored afterwards. Bits above the 64th are
  // dropped.
  const long = Long.fromBits(Number(size & LOW_HALF), Number((size >> 32n) & LOW_HALF), isUnsigned);
  return value < 0n ? long.negate() : long;
}
