import { expect, test } from 'vitest';
import type { WindowGeometry } from '../settings/stores';
import { placeWindow } from './window_geometry';

const display = (width: number, height: number) => ({
  bounds: { x: 0, y: 0, width, height },
  workArea: { x: 0, y: 0, width, height },
});
const DEFAULT = { width: 880, height: 820 };

test.each<[string, WindowGeometry, [number, number], object]>([
  ['the default size', {}, [1920, 1080], DEFAULT],
  ['a low display', {}, [1920, 700], { width: 880, height: 700 }],
  ['a tiny display', {}, [800, 500], { width: 880, height: 600 }],
  [
    'a stored place',
    { x: 10, y: 20, width: 900, height: 700 },
    [1920, 1080],
    { x: 10, y: 20, width: 900, height: 700 },
  ],
  [
    'a stored size that is too small',
    { x: 10, y: 20, width: 500 },
    [1920, 1080],
    { x: 10, y: 20, ...DEFAULT },
  ],
  [
    'a display that is gone',
    { x: 3000, y: 0, width: 900, height: 700 },
    [1920, 1080],
    { width: 900, height: 700 },
  ],
  ['only 50 pixels to be seen', { x: 1870, y: 0 }, [1920, 1080], DEFAULT],
  ['a title bar above the display', { x: 0, y: -10 }, [1920, 1080], DEFAULT],
])('the window opens with %s', (_, stored, [width, height], expected) => {
  expect(placeWindow(stored, [display(width, height)])).toEqual(expected);
});
