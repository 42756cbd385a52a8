/** Where the main window opens and how large it is. */

import type { Bounds, Display } from '../../../runtime';
import { isTestIntegration } from '../../util/env_vars';
import type { WindowGeometry } from '../settings/stores';

export const MINIMUM_SIZE = { width: 880, height: 600 };
const DEFAULT_WIDTH = 880;
/** So much of a window has to show on a display, in pixels, for its place to be kept. */
const VISIBLE_MARGIN = 100;

export function getDefaultWindowSize() {
  const hasTools = isTestIntegration() && Boolean(process.env.TEST_OPEN_DEV_TOOLS);
  return { width: DEFAULT_WIDTH, height: hasTools ? 1000 : 820 };
}

/** The default size, as far as the display has room for it. */
export function getWindowSize(workArea: { width: number; height: number } | undefined) {
  const size = getDefaultWindowSize();
  if (!workArea) return size;
  return {
    width: Math.min(size.width, Math.max(MINIMUM_SIZE.width, workArea.width)),
    height: Math.min(size.height, Math.max(MINIMUM_SIZE.height, workArea.height)),
  };
}

/** Without a place the desktop chooses one: the stored one may lie on a display that is gone. */
export function placeWindow(stored: WindowGeometry, displays: Display[]): Partial<Bounds> {
  const size = getWindowSize(displays[0]?.workArea);
  const width = atLeast(stored.width, MINIMUM_SIZE.width) ?? size.width;
  const height = atLeast(stored.height, MINIMUM_SIZE.height) ?? size.height;
  const { x, y } = stored;
  if (!Number.isFinite(x) || !Number.isFinite(y)) return { width, height };
  const bounds = { x: x as number, y: y as number, width, height };
  const isKept =
    displays.length === 0 || displays.some(display => isVisible(bounds, display.bounds));
  return isKept ? bounds : { width, height };
}

export function isVisible(window: Bounds, display: Bounds): boolean {
  return (
    window.x + window.width >= display.x + VISIBLE_MARGIN &&
    window.x <= display.x + display.width - VISIBLE_MARGIN &&
    window.y >= display.y &&
    window.y <= display.y + display.height - VISIBLE_MARGIN
  );
}

function atLeast(value: unknown, minimum: number): number | undefined {
  return typeof value === 'number' && value >= minimum ? value : undefined;
}
