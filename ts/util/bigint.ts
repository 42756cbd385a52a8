/*
 * Converts between `Long`, numbers and `bigint`, going through the two 32-bit halves of a `Long`.
 */
import Long from 'long';

const LOW_HALF = 0xffffffffn;

export function longOrNumberToBigInt(value: Long | number): bigint {
  return Long.isLong(value) ? longToBigInt(value) : numberToBigInt(value);
}

export function longToBigInt(value: Long): bigint {
  // `low` is a signed number. Without `>>> 0`, a low half of -1 would set all the upper bits too.
  return (BigInt(value.high) << 32n) | BigInt(value.low >>> 0);
}

export function numberToBigInt(value: number): bigint {
  // Throws a RangeError for fractions, NaN and infinity.
  return BigInt(value);
}

export function bigIntToLong(value: bigint, isUnsigned = false): Long {
  // Splits the absolute value and restores the sign at the end. Bits above the 64th are dropped.
  const size = value < 0n ? -value : value;
  const long = Long.fromBits(Number(size & LOW_HALF), Number((size >> 32n) & LOW_HALF), isUnsigned);
  return value < 0n ? long.negate() : long;
}
