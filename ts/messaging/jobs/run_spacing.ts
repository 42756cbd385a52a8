import { DURATION } from '../../util/constants';

/**
 * Returns how long the next upload has to wait. There is a minimum time between two uploads, so that several
 * changes are uploaded together.
 */
export function getDelayOfNextRun(
  lastRunAt: number | undefined,
  { spacing, usualDelay }: { spacing: number; usualDelay: number },
): number {
  const sinceLastRun = lastRunAt === undefined ? Number.POSITIVE_INFINITY : Date.now() - lastRunAt;
  // If the last upload seems to be in the future, the clock was set back. Then ignore that upload.
  if (sinceLastRun < 0 || sinceLastRun > spacing) return usualDelay;
  return Math.max(spacing - sinceLastRun, DURATION.SECONDS);
}
