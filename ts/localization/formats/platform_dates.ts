import { DURATION } from '../../util/constants';
import { getBrowserLocale } from '../shared';

/** Building a format costs far more than using it, and long lists use the same few. */
const formats = new Map<Intl.DateTimeFormatOptions, Intl.DateTimeFormat>();

/**
 * `options` is a constant of the caller: the format is kept under it. It would also keep the time zone of its
 * making, so it writes dates that have been moved to UTC, which never changes.
 */
export function formatWithPlatform(date: Date, options: Intl.DateTimeFormatOptions): string {
  let format = formats.get(options);
  if (!format) {
    format = new Intl.DateTimeFormat(getBrowserLocale(), { ...options, timeZone: 'UTC' });
    formats.set(options, format);
  }
  return format.format(date.getTime() - date.getTimezoneOffset() * DURATION.MINUTES);
}
