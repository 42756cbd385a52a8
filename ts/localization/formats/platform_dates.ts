import type { Day, Month } from 'date-fns';
import { DURATION } from '../../util/constants';
import { hausa } from '../hausa_time';
import { getBrowserLocale, getTimeLocaleDictionary } from '../shared';

/**
 * Hausa dates are formatted in this locale, which has the same order of day, month and year. Then the English
 * words are replaced.
 */
const ORDER_OF_HAUSA = 'en-GB';

/** Cached, because creating a format is much slower than using it. */
const formats = new Map<Intl.DateTimeFormatOptions, Intl.DateTimeFormat>();

/** Formats a date in the user's language. `options` must be a constant, since it is the key of the cache. */
export function formatWithPlatform(date: Date, options: Intl.DateTimeFormatOptions): string {
  let format = formats.get(options);
  if (!format) {
    const locale = getTimeLocaleDictionary() === hausa ? ORDER_OF_HAUSA : getBrowserLocale();
    format = new Intl.DateTimeFormat(locale, { ...options, timeZone: 'UTC' });
    formats.set(options, format);
  }
  // Shift the date and format it as UTC: a cached format would keep the old time zone when the computer's
  // changes.
  const moved = date.getTime() - date.getTimezoneOffset() * DURATION.MINUTES;
  if (getTimeLocaleDictionary() !== hausa) return format.format(moved);
  const parts = format.formatToParts(moved);
  return parts.map(({ type, value }) => translate(type, value, date, options)).join('');
}

/** Replaces English words by Hausa ones. */
function translate(
  type: Intl.DateTimeFormatPartTypes,
  value: string,
  date: Date,
  { month, weekday }: Intl.DateTimeFormatOptions,
): string {
  const toWidth = (style?: string) => ({ width: style === 'long' ? 'wide' : 'short' }) as const;
  if (type === 'month') return hausa.localize.month(date.getMonth() as Month, toWidth(month));
  if (type === 'weekday') return hausa.localize.day(date.getDay() as Day, toWidth(weekday));
  return value;
}
