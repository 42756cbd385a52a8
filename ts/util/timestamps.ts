/** Whether a start time is plausible at all; seconds and milliseconds both pass. */
export function isValidUnixTimestamp(value: unknown): value is number {
  return typeof value === 'number' && value >= 0 && !Number.isNaN(new Date(value * 1000).getTime());
}
