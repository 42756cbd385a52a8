/*
 * Checks the edges of the elapsed time text: negative times and up to 60 seconds give "0m", units
 * are rounded down, and long times stop at four weeks.
 */
import { expect, test } from 'vitest';
import { DURATION } from '../../../util/constants';
import { formatTimeRefreshed } from './figures';

test.each([
  [-5 * DURATION.SECONDS, '0m'],
  [60 * DURATION.SECONDS, '0m'],
  [61 * DURATION.SECONDS, '1m'],
  [239 * DURATION.MINUTES, '3h'],
  [8 * DURATION.DAYS, '1w'],
  [100 * DURATION.DAYS, '4w'],
])('shows the time since the last refresh, %i ms, as "%s"', (timeRefreshed, text) => {
  expect(formatTimeRefreshed({ timeRefreshed })).toBe(text);
});
