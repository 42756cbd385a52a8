/**
 * Limits a value to a range; a lower bound above upper wins.
 */
export function clampNumber(value: number, lower: number, upper: number): number {
  return Math.max(lower, Math.min(value, upper));
}
