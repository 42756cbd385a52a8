/*
 * Checks the texts that the timer, duration, date and number formatters give, mostly through
 * tables that pair an input with its expected text. The language must be set before the first
 * formatter runs, because platform date formats are cached per options object and keep the locale
 * they were created with. Sample dates count months from zero, so 4 is May.
 */
import { format, formatDuration } from 'date-fns';
import { expect, test, vi } from 'vitest';
import { DURATION, DURATION_SECONDS } from '../../util/constants';
import { getTimeLocale } from '../time_locale_map';
import {
  formatAbbreviatedExpireDoubleTimer,
  formatAbbreviatedExpireTimer,
  formatNonAbbreviatedExpireTimer,
} from './expiration_timer';
import {
  formatDateWithLocale,
  formatFullDate,
  formatNumber,
  formatRoundedUpDuration,
  formatTimeDurationMs,
  getConversationItemString,
} from './generics';

// Choose the language here, because the functions read it only once.
process.env.LANGUAGE = 'en_US';

const { DAYS, WEEKS } = DURATION_SECONDS;

test.each([
  [0, 'Off', 'Off'],
  [3600, '1h', '1 hour'],
  [90_061, '1d 1h 1m 1s', '1 day 1 hour 1 minute 1 second'],
  [9 * DAYS, '1w 2d', '1 week 2 days'],
  [4 * WEEKS, '4w', '4 weeks'],
])('a timer of %i s reads "%s" and "%s"', (seconds, short, long) => {
  expect(formatAbbreviatedExpireTimer(seconds)).toBe(short);
  expect(formatNonAbbreviatedExpireTimer(seconds)).toBe(long);
});

// Units that are zero are dropped before the cut to two: a day, 60 s and 59 s split into 1d, 1m
// and 59s, and read "1d 1m" without "0h".
test.each([
  [Number.MIN_SAFE_INTEGER, '0s'],
  [0, '0s'],
  [59, '59s'],
  [61, '1m 1s'],
  [3540, '59m'],
  [DAYS + 60 + 59, '1d 1m'],
  [WEEKS + 3601, '1w 1h'],
  [2 * WEEKS + 6 * DAYS, '2w 6d'],
])('a countdown of %i s shows %s', (seconds, expected) => {
  expect(formatAbbreviatedExpireDoubleTimer(seconds).join(' ')).toBe(expected);
});

test('refuses timers of more than four weeks', () => {
  for (const format of [
    formatAbbreviatedExpireTimer,
    formatNonAbbreviatedExpireTimer,
    formatAbbreviatedExpireDoubleTimer,
  ]) {
    expect(() => format(4 * WEEKS + 1)).toThrow('>4 weeks durations');
  }
});

// The unit is chosen before rounding, so a millisecond less than an hour gives ceil(59.99…) = "60
// minutes", not "1 hour". An hour and a second already makes "2 hours".
test.each([
  [-5, '1 minute'],
  [DURATION.MINUTES, '1 minute'],
  [DURATION.HOURS - 1, '60 minutes'],
  [DURATION.HOURS, '1 hour'],
  [DURATION.HOURS + 1000, '2 hours'],
  [DURATION.DAYS - 1, '24 hours'],
  [DURATION.DAYS, '1 day'],
  [DURATION.DAYS + 1, '2 days'],
])('%i ms are rounded up to %s', (ms, expected) => {
  expect(formatRoundedUpDuration(ms)).toBe(expected);
});

test.each([
  ['today', '00:01', new Date(2024, 4, 16, 0, 1)],
  ['yesterday', 'Wed 23:59', new Date(2024, 4, 15, 23, 59)],
  ['exactly seven days ago', 'Thu 12:00', new Date(2024, 4, 9, 12)],
  ['at midnight', '00:00', new Date(2024, 4, 16)],
  ['eight days ago', 'May 8 2024', new Date(2024, 4, 8, 12)],
  ['in the future', 'May 16 2024', new Date(2024, 4, 16, 12, 1)],
])('a conversation last active %s is labelled "%s"', (_when, expected, date) => {
  // Now is noon on Thursday, 16 May, so the seven days reach back to noon on 9 May. That moment
  // still gets a weekday, although it is today's.
  const label = getConversationItemString(date, new Date(2024, 4, 16, 12));
  expect(label.replace(/[\s,]+/g, ' ')).toBe(expected);
});

// Both calls share one cached format that works in UTC, so the zone comes from shifting the date:
// 23:05 plus 60 minutes is 00:05 on May 9, and minus 240 is 19:05 on May 8.
test('formats dates in the current time zone', () => {
  const date = new Date(Date.UTC(2024, 4, 8, 23, 5));
  const days = ['Africa/Lagos', 'America/New_York'].map(zone => {
    vi.stubEnv('TZ', zone);
    return formatFullDate(date);
  });
  // Restore the zone before the checks, so that a failing one can't leave it changed for later
  // tests.
  vi.unstubAllEnvs();
  expect(days).toEqual([
    expect.stringMatching('May 9.*00:05'),
    expect.stringMatching('May 8.*19:05'),
  ]);
});

test('formats dates and numbers by the locale', () => {
  const date = new Date(2024, 4, 8, 13, 5);
  expect(formatDateWithLocale({ date, formatStr: 'd MMM yyyy hh:mm a' })).toBe(
    '8 May 2024 01:05 PM',
  );
  expect(formatFullDate(date)).toMatch(/^Wednesday, May 8, 2024/);
  expect(formatTimeDurationMs(125_000, { unit: 'second' })).toBe('125 seconds');
  expect(formatNumber(1234.5)).toBe('1,234.5');
  expect(formatNumber(1234.5, { locale: 'de', minimumFractionDigits: 2 })).toBe('1.234,50');
  expect(formatNumber(Number.POSITIVE_INFINITY)).toBe('Infinity');
});

test.each([
  ['ar', 'أسبوع يومان 3 ساعات'],
  ['ru', '1 неделя 2 дня 3 часа'],
  // The date library does not support Hausa, so we format these durations ourselves.
  ['ha', 'mako 1 ranaku 2 sa′o′i 3'],
])('formats a duration in the language "%s"', (tag, expected) => {
  // For Hausa, date-fns passes `xWeeks` with 1, which `findUnit` reduces to "week"; 1 takes the
  // singular "mako", and 2 the plural "ranaku".
  const locale = getTimeLocale(tag);
  expect(formatDuration({ weeks: 1, days: 2, hours: 3 }, { locale })).toBe(expected);
});

test.each([
  ['en', '8 May 2024'],
  ['ru', '8 мая 2024'],
  ['bg', '8 май 2024'],
  ['zh', '8 5月 2024'],
])('writes the month with letters in the language "%s"', (tag, expected) => {
  const locale = getTimeLocale(tag);
  expect(format(new Date(2024, 4, 8), 'd LLL yyyy', { locale })).toBe(expected);
});
