import type { Session } from '../browser/connection';
import type { Bounds } from '../types';

export type Display = {
  bounds: Bounds;
  /** The part of the display that the desktop's panels do not cover. */
  workArea: Bounds;
};

export type Size = Pick<Bounds, 'width' | 'height'>;

/**
 * The space that must stay free above a window for its title bar, which is not part of the window's bounds.
 */
export const TITLE_BAR_HEIGHT = 40;

/** Returns the displays, the primary one first. */
export async function listDisplays(browser: Session): Promise<Display[]> {
  const { screenInfos } = await browser.send('Emulation.getScreenInfos');
  return screenInfos
    .sort((a, b) => Number(b.isPrimary) - Number(a.isPrimary))
    .map(screen => ({
      bounds: { x: screen.left, y: screen.top, width: screen.width, height: screen.height },
      workArea: {
        x: screen.availLeft,
        y: screen.availTop,
        width: screen.availWidth,
        height: screen.availHeight,
      },
    }));
}

/** Returns the size of the largest window that fits on a display. */
export function getRoom({ workArea: { width, height } }: Display): Size {
  return { width, height: height - TITLE_BAR_HEIGHT };
}

/** Returns the size of the largest window that fits on the display where the middle of this window is. */
export function findRoom({ x, y, width, height }: Bounds, displays: Display[]): Size {
  const [left, top] = [x + width / 2, y + height / 2];
  const isOn = ({ bounds }: Display) =>
    left >= bounds.x &&
    left < bounds.x + bounds.width &&
    top >= bounds.y &&
    top < bounds.y + bounds.height;
  return getRoom(displays.find(isOn) ?? displays[0]);
}
