/** Computes the position and size of a new window. */

import { type Bounds, type Display, getRoom, type Size, TITLE_BAR_HEIGHT } from '../../../runtime';
import { isTestIntegration } from '../../util/env_vars';
import type { WindowGeometry } from '../settings/stores';

export const MINIMUM_SIZE = { width: 880, height: 600 };
const DEFAULT_WIDTH = 880;
/** The size of an 8K display. In much larger windows the page never loads. */
const LARGEST_SIZE = { width: 7680, height: 4320 };
/** The browser crashes if a position does not fit into 16 bits. */
const FARTHEST_PLACE = 32_767;

export function getDefaultWindowSize(): Size {
  const hasTools = isTestIntegration() && Boolean(process.env.TEST_OPEN_DEV_TOOLS);
  return { width: DEFAULT_WIDTH, height: hasTools ? 1000 : 820 };
}

/**
 * Returns the stored position and size if the whole window is visible there. Otherwise, for example after a
 * display was removed, returns only a size. `displays` is empty before the first window, and the position is
 * then not checked.
 */
export function placeWindow(stored: WindowGeometry, displays: Display[]): Size & Partial<Bounds> {
  const smallest =
    displays.length === 0 ? { width: 0, height: 0 } : limitSize(MINIMUM_SIZE, displays[0]);
  const findLength = (name: keyof Size) =>
    Math.max(readLength(stored, name) ?? getDefaultWindowSize()[name], smallest[name]);
  const size = { width: findLength('width'), height: findLength('height') };
  const { x, y } = stored;
  if (isPlace(x) && isPlace(y)) {
    const place = { x, y, ...size };
    if (displays.length === 0 || isVisible(place, displays)) return place;
  }
  return displays.length === 0 ? size : limitSize(size, displays[0]);
}

/** Returns the bounds that center a window on the display. */
export function centerWindow({ width, height }: Size, { workArea }: Display): Bounds {
  const space = workArea.height - height;
  return {
    x: workArea.x + Math.round((workArea.width - width) / 2),
    y: workArea.y + Math.max(TITLE_BAR_HEIGHT, Math.round(space / 2)),
    width,
    height,
  };
}

/** Returns true if all corners and a part of the title bar are on a display. */
function isVisible({ x, y, width, height }: Bounds, displays: Display[]): boolean {
  const corners = [x, x + width - 1].flatMap(left => [
    [left, y - 1],
    [left, y + height - 1],
  ]);
  return corners.every(([left, top]) =>
    displays.some(
      ({ workArea: area }) =>
        left >= area.x && left < area.x + area.width && top >= area.y && top < area.y + area.height,
    ),
  );
}

function limitSize({ width, height }: Size, display: Display): Size {
  const room = getRoom(display);
  return { width: Math.min(width, room.width), height: Math.min(height, room.height) };
}

function readLength(stored: WindowGeometry, name: keyof Size): number | undefined {
  const length = stored[name];
  return isWholeNumber(length) && length > 0 && length <= LARGEST_SIZE[name] ? length : undefined;
}

function isPlace(value: unknown): value is number {
  return isWholeNumber(value) && Math.abs(value) <= FARTHEST_PLACE;
}

const isWholeNumber = (value: unknown): value is number => Number.isInteger(value);
