/**
 * Locale data for date-fns. The words come from the browser, which knows more languages than the library and
 * needs no downloads.
 */
import type { Locale } from 'date-fns';
import { enUS } from 'date-fns/locale/en-US';
import { findUnit, hausa } from './hausa_time';

export const timeLocaleMap = new Map<string, Locale>([
  ['en', enUS],
  ['ha', hausa],
]);

export function getForcedEnglishTimeLocale(): Locale {
  return enUS;
}

export function getTimeLocale(tag: string): Locale {
  let locale = timeLocaleMap.get(tag);
  if (!locale) {
    locale = createTimeLocale(tag);
    timeLocaleMap.set(tag, locale);
  }
  return locale;
}

function createTimeLocale(tag: string): Locale {
  return {
    ...enUS,
    code: tag,
    formatDistance: (token, count) => formatUnit(tag, token, count),
    localize: {
      ...enUS.localize,
      month: (month, options) => formatMonth(tag, month, toStyle(options?.width)),
      day: (day, options) =>
        new Intl.DateTimeFormat(tag, { weekday: toStyle(options?.width) }).format(
          new Date(2000, 0, 2 + day),
        ),
      dayPeriod: period =>
        findPart(tag, 'dayPeriod', new Date(2000, 0, 1, period === 'am' ? 9 : 21), {
          hour: 'numeric',
          hour12: true,
        }),
    },
  };
}

/**
 * Returns the name of the month, if possible in the form that the language uses in a date with a day. Some
 * languages, such as Bulgarian, have only a number as the short form. Then returns the long one.
 */
function formatMonth(tag: string, month: number, style: 'narrow' | 'short' | 'long'): string {
  const date = new Date(2000, month, 1);
  const options = { month: style, calendar: 'gregory' };
  const besideDay = findPart(tag, 'month', date, { ...options, day: 'numeric' });
  if (hasLetters(besideDay)) return besideDay;
  const alone = new Intl.DateTimeFormat(tag, options).format(date);
  return style === 'short' && !hasLetters(alone) ? formatMonth(tag, month, 'long') : alone;
}

const hasLetters = (text: string) => /\p{L}/u.test(text);

function formatUnit(tag: string, token: string, count: number): string {
  return new Intl.NumberFormat(tag, {
    style: 'unit',
    unit: findUnit(token),
    unitDisplay: 'long',
  }).format(count);
}

function findPart(
  tag: string,
  type: Intl.DateTimeFormatPartTypes,
  date: Date,
  options: Intl.DateTimeFormatOptions,
): string {
  const parts = new Intl.DateTimeFormat(tag, options).formatToParts(date);
  return parts.find(part => part.type === type)?.value ?? '';
}

function toStyle(width: string | undefined) {
  return width === 'narrow' ? 'narrow' : width === 'wide' ? 'long' : 'short';
}
