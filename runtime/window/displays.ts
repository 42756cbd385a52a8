import type { Session } from '../browser/connection';
import type { Bounds } from '../types';

export type Display = {
  bounds: Bounds;
  /** The part of the display that the desktop's panels do not cover. */
  workArea: Bounds;
};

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
