/** Chooses the icon for the remaining time of a disappearing message. */
import type { VessaIconType } from '../../ui/icons/icon_table';
import { DURATION } from '../../util/constants';

const STEPS = 12;
const MINUTES_A_STEP = 5;

/**
 * Returns the icon for the remaining time, from `timer60` (all of it) to `timer00`. For an expired message,
 * returns `timer60` again.
 */
export function getTimerBucketIcon(
  expiresAtMs: number,
  lengthMs: number,
  now: number,
): VessaIconType {
  const left = expiresAtMs - now;
  if (left < 0) return 'timer60';
  if (left > lengthMs) return 'timer00';
  const minutes = Math.round((left / lengthMs) * STEPS) * MINUTES_A_STEP;
  return `timer${String(minutes).padStart(2, '0')}` as VessaIconType;
}

/** Returns how often the icon must be updated, in milliseconds. */
export function getIncrement(lengthMs: number): number {
  if (lengthMs < 0) return DURATION.SECONDS;
  if (lengthMs <= DURATION.MINUTES) return DURATION.SECONDS / 2;
  return Math.ceil(lengthMs / STEPS);
}
