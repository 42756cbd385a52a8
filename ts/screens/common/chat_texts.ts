/** How the shell writes times and days. Its texts are English, whatever the language. */
import { DURATION } from '../../util/constants';

const DAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];
const MONTHS = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
];

export function clock(ms: number): string {
  const date = new Date(ms);
  return [date.getHours(), date.getMinutes()].map(part => String(part).padStart(2, '0')).join(':');
}

/** Stands between the messages of two days. */
export function dayLabel(ms: number | undefined, now: number): string {
  if (!ms || !(ms > 0)) return '';
  const date = new Date(ms);
  const days = countDaysBetween(ms, now);
  if (days <= 0) return 'Today';
  if (days === 1) return 'Yesterday';
  if (days < 7) return DAYS[date.getDay()];
  const day = `${date.getDate()} ${MONTHS[date.getMonth()]}`;
  const isThisYear = date.getFullYear() === new Date(now).getFullYear();
  return isThisYear ? day : `${day} ${date.getFullYear()}`;
}

/** In days of the calendar, of which two a year have 23 or 25 hours. */
function countDaysBetween(ms: number, now: number): number {
  return Math.round((getMidnight(now) - getMidnight(ms)) / DURATION.DAYS);
}

function getMidnight(ms: number): number {
  return new Date(ms).setHours(0, 0, 0, 0);
}
