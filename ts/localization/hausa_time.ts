/** Hausa words for dates and durations, which browsers lack. */
import type { Locale } from 'date-fns';
import { enUS } from 'date-fns/locale/en-US';

const MONTHS =
  'Janairu Faburairu Maris Afirilu Mayu Yuni Yuli Agusta Satumba Oktoba Nuwamba Disamba'.split(' ');
const DAYS = 'Lahadi Litinin Talata Laraba Alhamis Jummaʼa Asabar'.split(' ');
const SHORT_LENGTH = 3;

/** The units of time, each in the singular and the plural. */
const UNITS: Record<string, [one: string, other: string]> = {
  second: ['daƙiƙa', 'daƙiƙoƙi'],
  minute: ['minti', 'mintoci'],
  hour: ['sa′a', 'sa′o′i'],
  day: ['rana', 'ranaku'],
  week: ['mako', 'makonni'],
  month: ['wata', 'watanni'],
  year: ['shekara', 'shekaru'],
};

export const hausa: Locale = {
  ...enUS,
  code: 'ha',
  formatDistance(token, count) {
    const [one, other] = UNITS[findUnit(token)];
    return `${count === 1 ? one : other} ${count}`;
  },
  localize: {
    ...enUS.localize,
    month: (month, options) => shorten(MONTHS[month], options?.width),
    day: (day, options) => shorten(DAYS[day], options?.width),
  },
};

/** Returns the unit in a token of the date library: "hour" for "xHours" and "aboutXHours". */
export function findUnit(token: string): string {
  return token.replace(/^.*x/i, '').replace(/s$/, '').toLowerCase();
}

function shorten(word: string, width = 'wide'): string {
  return word.slice(0, width === 'wide' ? undefined : width === 'narrow' ? 1 : SHORT_LENGTH);
}
