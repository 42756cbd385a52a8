/** Texts for the timers of disappearing messages, of up to four weeks. */
import { type Duration, formatDuration } from 'date-fns';
import { DURATION_SECONDS } from '../../util/constants';
import { tr } from '../locale_tools';
import { getTimeLocaleDictionary } from '../shared';

const LONGEST = 4 * DURATION_SECONDS.WEEKS;

const UNITS = [
  ['weeks', DURATION_SECONDS.WEEKS, 'w'],
  ['days', DURATION_SECONDS.DAYS, 'd'],
  ['hours', DURATION_SECONDS.HOURS, 'h'],
  ['minutes', DURATION_SECONDS.MINUTES, 'm'],
  ['seconds', 1, 's'],
] as const;

/** Formats a duration as "1w" or "1d 12h", in English for every locale. */
export function formatAbbreviatedExpireTimer(seconds: number): string {
  assertIsValidExpirationTimer(seconds);
  return seconds <= 0 ? tr('off') : abbreviate(seconds).join(' ');
}

/** Formats a duration in the user's language, for example "1 week". */
export function formatNonAbbreviatedExpireTimer(seconds: number): string {
  assertIsValidExpirationTimer(seconds);
  if (seconds <= 0) return tr('off');
  const duration: Duration = Object.fromEntries(split(seconds).map(({ unit, n }) => [unit, n]));
  return formatDuration(duration, { locale: getTimeLocaleDictionary() });
}

/** Returns the two largest units of a countdown, such as "1d" and "12h", and drops the rest. */
export function formatAbbreviatedExpireDoubleTimer(seconds: number): string[] {
  if (seconds > LONGEST) {
    throw new Error(
      'formatAbbreviatedExpireDoubleTimer is not design to handle >4 weeks durations ',
    );
  }
  return seconds <= 0 ? ['0s'] : abbreviate(seconds).slice(0, 2);
}

function assertIsValidExpirationTimer(seconds: number) {
  if (seconds > LONGEST) {
    throw new Error('assertIsValidExpirationTimer is not design to handle >4 weeks durations ');
  }
}

function abbreviate(seconds: number): string[] {
  return split(seconds).map(({ n, letter }) => `${n}${letter}`);
}

/** Returns the units that are not zero, largest first. */
function split(seconds: number) {
  let rest = seconds;
  return UNITS.map(([unit, length, letter]) => {
    const n = Math.floor(rest / length);
    rest -= n * length;
    return { unit, letter, n };
  }).filter(({ n }) => n > 0);
}
