import { startOfDay, subDays } from 'date-fns';
import { formatWithPlatform } from './platform_dates';

const DATE = { year: 'numeric', month: 'short', day: 'numeric' } as const;
const TIME = { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' } as const;
const WEEKDAY_AND_TIME = { weekday: 'short', ...TIME } as const;

/** The time in the chat list and in search results. The longer ago, the less precise. */
export function getConversationItemString(date: Date, now = new Date()): string {
  if (date > now || date < subDays(now, 7)) return formatWithPlatform(date, DATE);
  return formatWithPlatform(date, date > startOfDay(now) ? TIME : WEEKDAY_AND_TIME);
}
