/*
 * Runs tables of inputs through the text functions and compares each result with the expected one.
 * The time cases fix both the time zone and `now`, so the outcome doesn't depend on the computer
 * or the day of the run.
 */
import { expect, test, vi } from 'vitest';
import { dayLabel, listTime, previewOf } from './chat_texts';

test('listTime and dayLabel count calendar days, even if a day has 23 or 25 hours', () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  const now = new Date('2025-04-03T00:01');
  // Berlin skips an hour on 30 March. From midnight on 27 March to this day's midnight are 167
  // hours, or 6.96 days. Only rounding makes that 7, which gives "27 Mar" instead of "Thu".
  const cases = [
    ['2025-04-03T00:00', '00:00', 'Today'],
    ['2025-04-04T09:05', '09:05', 'Today'],
    ['2025-04-02T23:59', 'Yesterday', 'Yesterday'],
    ['2025-03-30T00:30', 'Sun', 'Sunday'],
    ['2025-03-28T23:59', 'Fri', 'Friday'],
    ['2025-03-27T23:59', '27 Mar', '27 March'],
    ['2024-12-28T12:00', '28/12/24', '28 December 2024'],
  ];
  for (const [time, short, long] of cases) {
    const ms = new Date(time).getTime();
    expect([listTime(ms, now.getTime()), dayLabel(ms, now.getTime())]).toEqual([short, long]);
  }
  expect([listTime(0, 1), listTime(undefined, 1), dayLabel(-1, 1)]).toEqual(['', '', '']);
  vi.unstubAllEnvs();
});

test('previewOf returns the kind and the text of the last message', () => {
  // Emoji count only at the start, so "Bisi: 📎" stays text. Captions keep their line breaks, plain
  // text doesn't.
  const cases = [
    [' \n ', 'text', ''],
    ['two   words\nand more', 'text', 'two words and more'],
    ['Missed call from Bisi', 'missedCall', 'Missed call from Bisi'],
    ['You called Bisi', 'call', 'You called Bisi'],
    ['Bisi called you', 'call', 'Bisi called you'],
    ['This message was deleted on this device', 'deleted', 'Message deleted'],
    ['My card was declined', 'text', 'My card was declined'],
    ['📷', 'photo', 'Photo'],
    ['🖼️  At the\nbeach', 'photo', 'At the\nbeach'],
    ['🎙', 'voice', 'Voice message'],
    ['Bisi: 📎', 'text', 'Bisi: 📎'],
  ];
  for (const [message, kind, text] of cases) expect(previewOf(message)).toEqual({ kind, text });
});
