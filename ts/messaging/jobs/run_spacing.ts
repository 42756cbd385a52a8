import { DURATION } from '../../util/constants';

/** Pushes of one configuration keep a distance, and what changes meanwhile goes out together. */
export function getDelayOfNextRun(
  lastRunAt: number | undefined,
  { spacing, usualDelay }: { spacing: number; usualDelay: number },
): number {
  const sinceLastRun = lastRunAt === undefined ? Number.POSITIVE_INFINITY : Date.now() - lastRunAt;
  // a run that lies ahead was long ago: the clock has been set back since
  if (sinceLastRun < 0 || sinceLastRun > spacing) return usualDelay;
  return Math.max(spacing - sinceLastRun, DURATION.SECONDS);
}
