/*
 * Runs placeWindow on a table of cases. Each row completes the test's name, then gives the stored
 * geometry, the displays and the expected bounds or size.
 */
import { expect, test } from 'vitest';
import type { Display } from '../../../runtime';
import type { WindowGeometry } from '../settings/stores';
import { placeWindow } from './window_geometry';

/**
 * The work area equals the whole display, so no case covers a taskbar that takes up room.
 */
const display = (x: number, width: number, height: number) => {
  const bounds = { x, y: 0, width, height };
  return { bounds, workArea: bounds };
};
const DEFAULT = { width: 880, height: 820 };
const LARGE = [display(0, 1920, 1080)];
const kept = { x: 10, y: 30, width: 900, height: 700 };
const small = { x: 0, y: 40, width: 800, height: 460 };
/**
 * Its right edge is at 1500 + 900 - 1 = 2399, past a display that is 1920 wide, so it is fully
 * visible only with a second display beside the first.
 */
const across = { x: 1500, y: 30, width: 900, height: 700 };

test.each<[string, WindowGeometry, Display[], object]>([
  ['the default size', {}, LARGE, DEFAULT],
  [
    'room for the title bar on a low display',
    {},
    [display(0, 1366, 768)],
    { ...DEFAULT, height: 728 },
  ],
  ['the size of a tiny display', {}, [display(0, 800, 500)], { width: 800, height: 460 }],
  ['its last size on a tiny display', small, [display(0, 800, 500)], small],
  ['its last place', kept, LARGE, kept],
  ['its last place, before the displays are known', across, [], across],
  ['its last place across two displays', across, [...LARGE, display(1920, 1920, 1080)], across],
  ['at least its smallest width', { ...kept, width: 500 }, LARGE, { ...kept, width: 880 }],
  ['the default size, not a huge one', { x: 1e12, y: 30, width: 8000, height: 700.5 }, [], DEFAULT],
  ['its last size, where half of it would not show', across, LARGE, { width: 900, height: 700 }],
  ['its last size, where the title bar would not show', { x: 0, y: 0 }, LARGE, DEFAULT],
])('opens a window with %s', (_, stored, displays, expected) => {
  // An unexpected x or y fails the comparison, so a row that expects only a size also proves that
  // the position was dropped.
  expect(placeWindow(stored, displays)).toEqual(expected);
});
