/*
 * Checks the labels for days, the icons of the countdown and the pauses between its updates, each
 * against fixed inputs.
 */
import { expect, test } from 'vitest';
import { DURATION } from '../../util/constants';
import { dayLabel } from './chat_texts';
import { getIncrement, getTimerBucketIcon } from './countdown';

/**
 * One minute after midnight, local time, on a Saturday. So 23:59 is only two minutes ago but
 * already yesterday, and the Saturday before gets a full date, because its weekday would be
 * ambiguous.
 */
const now = new Date(2025, 0, 4, 0, 1).getTime();

test.each([
  [new Date(2025, 0, 3, 23, 59), 'Yesterday'],
  [new Date(2025, 0, 9), 'Today'],
  [new Date(2024, 11, 29), 'Sunday'],
  [new Date(2024, 11, 28), '28 December 2024'],
  [new Date(0), ''],
])('dayLabel(%s) returns "%s"', (date, label) => {
  expect(dayLabel(date.getTime(), now)).toBe(label);
});

test.each([
  [-1, 'timer60'],
  [0, 'timer00'],
  [1000 / 12, 'timer05'],
  [500, 'timer30'],
  [1000, 'timer60'],
  [1001, 'timer00'],
])(
  'with %d of 1000 ms left, the countdown of a disappearing message shows the icon %s',
  (left, icon) => {
    expect(getTimerBucketIcon(now + left, 1000, now)).toBe(icon);
  },
);

test('getIncrement returns a longer pause between updates for a longer countdown', () => {
  // 120,001 ms divided by 12 is 10,000.08, expected as 10,001.
  const lengths = [-1, 0, DURATION.MINUTES, 120_001, 20 * DURATION.DAYS];
  expect(lengths.map(getIncrement)).toEqual([1000, 500, 500, 10_001, 144_000_000]);
});
