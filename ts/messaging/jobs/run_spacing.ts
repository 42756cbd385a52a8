import { DURATION } from '../../util/constants';

/**
 * Returns how long the next push has to wait. Pushes keep a minimum distance, so that several changes are
 * pushed together.
 */
export function getDelayOfNextRun(
  lastRunAt: number | undefined,
  { spacing, usualDelay }: { spacing: number; usualDelay: number },
): number {
  const sinceLastRun = lastRunAt === undefined ? Number.POSITIVE_INFINITY : Date.now() - lastRunAt;
  // If the last run is in the future, the clock was set back since.
  if (sinceLastRun < 0 || sinceLastRun > spacing) return usualDelay;
  return Math.max(spacing - sinceLastRun, DURATION.SECONDS);
}
