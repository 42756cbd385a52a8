import {
  type FormatDistanceStrictOptions,
  format,
  formatDistanceStrict,
  formatDuration,
  startOfDay,
  subDays,
} from 'date-fns';
import { DURATION } from '../../util/constants';
import { getBrowserLocale, getTimeLocaleDictionary } from '../shared';
import { getForcedEnglishTimeLocale } from '../time_locale_map';
import { formatWithPlatform } from './platform_dates';

const FULL_DATE = {
  weekday: 'long',
  day: 'numeric',
  month: 'short',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
} as const;

const DATE = { year: 'numeric', month: 'short', day: 'numeric' } as const;
const TIME = { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' } as const;
const WEEKDAY_AND_TIME = { weekday: 'short', ...TIME } as const;

/** Returns a duration in one unit, such as "5 minutes". */
export function formatTimeDurationMs(ms: number, options?: FormatDistanceStrictOptions): string {
  return formatDistanceStrict(new Date(ms), new Date(0), {
    locale: getTimeLocaleDictionary(),
    ...options,
  });
}

/** Returns how far a time is from now, such as "5 minutes", in English. For developers. */
export function formatTimeDistanceToNow(
  seconds: number,
  options?: FormatDistanceStrictOptions,
): string {
  return formatDistanceStrict(new Date(seconds * 1000), new Date(), {
    locale: getForcedEnglishTimeLocale(),
    ...options,
  });
}

/** Returns a duration in days, hours or minutes, rounded up. Returns at least one minute. */
export function formatRoundedUpDuration(ms: number): string {
  const locale = getTimeLocaleDictionary();
  if (ms >= DURATION.DAYS) {
    return formatDuration({ days: Math.ceil(ms / DURATION.DAYS) }, { locale });
  }
  if (ms >= DURATION.HOURS) {
    return formatDuration({ hours: Math.ceil(ms / DURATION.HOURS) }, { locale });
  }
  return formatDuration({ minutes: Math.max(1, Math.ceil(ms / DURATION.MINUTES)) }, { locale });
}

export function formatRoundedUpTimeUntilTimestamp(timestampMs: number): string {
  return formatRoundedUpDuration(timestampMs - Date.now());
}

export function formatDateWithLocale({ date, formatStr }: { date: Date; formatStr: string }) {
  return format(date, formatStr, { locale: getTimeLocaleDictionary() });
}

export function formatFullDate(date: Date): string {
  const text = formatWithPlatform(date, FULL_DATE);
  // Write the first letter as a capital, since some languages write weekdays in lower case.
  return text.charAt(0).toLocaleUpperCase(getBrowserLocale()) + text.slice(1);
}

/**
 * Returns a time for the chat list and search results: the time of day for today, weekday and time for the
 * last seven days, and only the date for everything else.
 */
export function getConversationItemString(date: Date, now = new Date()): string {
  if (date > now || date < subDays(now, 7)) return formatWithPlatform(date, DATE);
  return formatWithPlatform(date, date >= startOfDay(now) ? TIME : WEEKDAY_AND_TIME);
}

export function formatNumber(
  value: number,
  { locale, ...options }: Intl.NumberFormatOptions & { locale?: string } = {},
): string {
  if (!Number.isFinite(value)) return String(value);
  return new Intl.NumberFormat(locale ?? getBrowserLocale(), options).format(value);
}
