/** Texts for times, days and last messages. They are English in every language of the interface. */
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

/**
 * Returns the time of an entry in a list: "14:05" for today, "Yesterday", "Mon" for the last week, and a date
 * for older entries.
 */
export function listTime(ms: number | undefined, now: number): string {
  if (!ms || !(ms > 0)) return '';
  const date = new Date(ms);
  const days = countDaysBetween(ms, now);
  if (days <= 0) return clock(ms);
  if (days === 1) return 'Yesterday';
  if (days < 7) return DAYS[date.getDay()].slice(0, 3);
  const [day, month, year] = [date.getDate(), date.getMonth(), date.getFullYear()];
  if (year === new Date(now).getFullYear()) return `${day} ${MONTHS[month].slice(0, 3)}`;
  return [day, month + 1, year % 100].map(part => String(part).padStart(2, '0')).join('/');
}

/** Returns the date that is shown above the messages of a day. */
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

/**
 * Returns the number of calendar days between two times. Rounds it, since two days a year have 23 or 25
 * hours.
 */
function countDaysBetween(ms: number, now: number): number {
  return Math.round((getMidnight(now) - getMidnight(ms)) / DURATION.DAYS);
}

function getMidnight(ms: number): number {
  return new Date(ms).setHours(0, 0, 0, 0);
}

export type PreviewKind =
  'text' | 'missedCall' | 'call' | 'deleted' | 'photo' | 'video' | 'voice' | 'file';

/** The preview of a message with a file begins with one of these emoji, which tells the kind of the file. */
const KINDS_OF_FILES: Array<[kind: PreviewKind, mark: RegExp, name: string]> = [
  ['photo', /^(?:🖼\uFE0F?|📷)\s*/u, 'Photo'],
  ['video', /^(?:🎥|📹|🎞\uFE0F?)\s*/u, 'Video'],
  ['voice', /^(?:🎙\uFE0F?|🎤|🔊)\s*/u, 'Voice message'],
  ['file', /^(?:📎|📄|📁)\s*/u, 'File'],
];

/**
 * Returns the text that the chat list shows for a last message, and its kind. Recognises calls and deleted
 * messages only by their English texts.
 */
export function previewOf(lastMessage = ''): { kind: PreviewKind; text: string } {
  const text = lastMessage.trim();
  if (/^missed call/i.test(text)) return { kind: 'missedCall', text };
  if (/^you called | called you$/i.test(text)) return { kind: 'call', text };
  if (/^this message was deleted/i.test(text)) return { kind: 'deleted', text: 'Message deleted' };
  for (const [kind, mark, name] of KINDS_OF_FILES) {
    if (mark.test(text)) return { kind, text: text.replace(mark, '') || name };
  }
  return { kind: 'text', text: text.replace(/\s+/g, ' ') };
}
