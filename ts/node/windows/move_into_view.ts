import { isDeepStrictEqual } from 'node:util';
import type { Bounds } from '../../../runtime';
import { log } from '../../util/logger';
import { type AppWindow, getRuntime } from '../runtime';
import type { WindowGeometry } from '../settings/stores';
import { centerWindow, placeWindow } from './window_geometry';

/**
 * Moves the first window if it is not fully visible. Call this once there is a window, because the displays are
 * unknown before. `openedAt` is where it opened.
 */
export async function moveIntoView(
  window: AppWindow,
  openedAt: Partial<Bounds>,
  stored: WindowGeometry,
): Promise<void> {
  const displays = await getRuntime().getDisplays();
  const place = placeWindow(stored, displays);
  if (isDeepStrictEqual(place, openedAt)) return;
  log.info('Location reset needed');
  const isPlacedByDesktop = openedAt.x === undefined;
  await window.setBounds(isPlacedByDesktop ? place : centerWindow(place, displays[0]));
}
