/*
 * Checks the zoom arithmetic on one fixed frame, and passes returned views on to later calls, so
 * that what a view remembers between clicks and wheel turns is covered too.
 */
import { expect, test } from 'vitest';
import { moveTo, WHOLE, zoomByDoubleClick, zoomByWheel } from './zoom';

/** At twice its size, the picture is exactly as wide as its area, but higher. */
const frame = { picture: { width: 400, height: 300 }, area: { width: 800, height: 400 } };
const middle = { x: 0, y: 0 };

test('zoomByWheel zooms within limits, and keeps the point under the pointer in place', () => {
  const turn = (deltaY: number, from = WHOLE) => zoomByWheel(from, deltaY, middle, frame).scale;
  expect([turn(-100), turn(-10_000), turn(100)]).toEqual([1.2, 10, 1]);

  const before = { scale: 3, x: 0, y: 0, steps: 0 };
  const pointer = { x: 120, y: -60 };
  // The scale grows from 3 to 4.5, which moves the view to (-60, 30). The pointer then still meets
  // the point (40, -20) of the picture.
  const after = zoomByWheel(before, -250, pointer, frame);
  const findInPicture = ({ scale, x, y }: typeof after) => [
    (pointer.x - x) / scale,
    (pointer.y - y) / scale,
  ];
  expect(findInPicture(after)).toEqual(findInPicture(before));
  expect(zoomByWheel(after, 10_000, pointer, frame)).toEqual(WHOLE);
});

test('zoomByDoubleClick zooms in two steps, and then back to the whole picture', () => {
  const click = (view: typeof WHOLE) => zoomByDoubleClick(view, middle, frame);
  const first = click(WHOLE);
  const second = click(first);
  expect([first.scale, second.scale, click(second).scale]).toEqual([2.5, 10, 1]);
  // The wheel brings the scale to 3 and resets `steps` to 0, so this click goes back instead of on
  // to 10.
  expect(click(zoomByWheel(first, -100, middle, frame))).toEqual(WHOLE);
});

test('moveTo stops at the edges of the picture, and does not move it sideways while its whole width is visible', () => {
  const view = { scale: 2, x: 0, y: 0, steps: 0 };
  // At scale 2 the picture measures 800 by 600, which leaves 0 pixels to move sideways and 100 up
  // or down.
  expect(moveTo(view, { x: 500, y: -500 }, frame)).toMatchObject({ x: 0, y: -100 });
});
