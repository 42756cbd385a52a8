import { expect, test } from 'vitest';
import { type Placing, placePopover } from './place_popover';

const WINDOW = { width: 800, height: 600 };
const trigger = (x: number, y: number) => ({ x, y, width: 100, height: 20 });
const TOOLTIP: Placing = { isTooltip: true };
const BOTTOM: Placing = { verticalPosition: 'bottom' };

test.each([
  ['above and centred', trigger(200, 300), [51, 40], {}, { x: 225, y: 260, isBelow: false }],
  ['below if it fits only there', trigger(200, 10), [50, 40], TOOLTIP, { y: 42, isBelow: true }],
  ['above if it fits nowhere', trigger(200, 10), [50, 580], {}, { y: 4, isBelow: false }],
  [
    'below if the caller prefers that',
    trigger(200, 300),
    [50, 40],
    BOTTOM,
    { y: 320, isBelow: true },
  ],
  ['above if it fits only there', trigger(200, 570), [50, 40], BOTTOM, { y: 530, isBelow: false }],
  ['above if too high for both', trigger(200, 20), [50, 590], BOTTOM, { y: 4, isBelow: false }],
  ['a box that is too wide begins at the left', trigger(200, 300), [900, 40], {}, { x: 4 }],
  [
    'the tail stays beneath the middle of the trigger',
    trigger(700, 300),
    [200, 40],
    TOOLTIP,
    { x: 596, tailOffset: 145 },
  ],
])('places a popover: %s', (_, position, [width, height], placing, place) => {
  expect(placePopover(position, { width, height }, WINDOW, placing)).toMatchObject(place);
});
