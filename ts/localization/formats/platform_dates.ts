import type { Day, Month } from 'date-fns';
import { DURATION } from '../../util/constants';
import { hausa } from '../hausa_time';
import { getBrowserLocale, getTimeLocaleDictionary } from '../shared';

/** The language whose dates have the order of Hausa ones. */
const ORDER_OF_HAUSA = 'en-GB';

/** Building a format costs far more than using it, and long lists use the same few. */
const formats = new Map<Intl.DateTimeFormatOptions, Intl.DateTimeFormat>();

/**
 * `options` is a constant of the caller: the format is kept under it. It would also keep the time zone of its
 * making, so it writes dates that have been moved to UTC, which never changes.
 */
export function formatWithPlatform(date: Date, options: Intl.DateTimeFormatOptions): string {
  let format = formats.get(options);
  if (!format) {
    const locale = getTimeLocaleDictionary() === hausa ? ORDER_OF_HAUSA : getBrowserLocale();
    format = new Intl.DateTimeFormat(locale, { ...options, timeZone: 'UTC' });
    formats.set(options, format);
  }
  const moved = date.getTime() - date.getTimezoneOffset() * DURATION.MINUTES;
  if (getTimeLocaleDictionary() !== hausa) return format.format(moved);
  const parts = format.formatToParts(moved);
  return parts.map(({ type, value }) => translate(type, value, date, options)).join('');
}

/** Puts Hausa words in place of English ones. */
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
