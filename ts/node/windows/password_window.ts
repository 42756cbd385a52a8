/** Asks for the application password while the database is locked. */

import { type AppWindow, getRuntime } from '../runtime';
import { APP_NAME } from '../settings/application_names';
import { describeStart } from '../start_record';
import { findBackgroundColor } from './background_color';
import { moveIntoView } from './move_into_view';
import { captureClicks } from './open_link';
import { reloadCrashedPage } from './reload_crashed_page';
import { addTextMenu } from './spell_check';
import { getDefaultWindowSize, MINIMUM_SIZE } from './window_geometry';

/** The user's own theme is stored in the locked database. */
const THEME = 'classic-dark';

let passwordWindow: AppWindow | undefined;

/**
 * Opens the password window. Its page starts only after `isReady` has resolved, because it calls handlers of
 * the main process. Calls `onClosed` if the window closes and no other one is open.
 */
export async function showPasswordWindow(isReady: unknown, onClosed: () => void): Promise<void> {
  const bounds = getDefaultWindowSize();
  const window = await getRuntime().openWindow({
    page: '/password.html',
    title: APP_NAME,
    backgroundColor: findBackgroundColor(THEME),
    bounds,
    minimumSize: MINIMUM_SIZE,
    prepare: window => moveIntoView(window, bounds, {}),
    startRecord: async () => {
      await isReady;
      return describeStart(THEME);
    },
  });
  passwordWindow = window;
  captureClicks(window);
  reloadCrashedPage(window);
  addTextMenu(window);
  window.once('closed', () => {
    passwordWindow = undefined;
    // Don't call `onClosed` if the main window is already loading after the right password.
    if (getRuntime().windows.size === 0) onClosed();
  });
}

/** Brings the password window to the front. Resolves to false if there is none. */
export async function focusPasswordWindow(): Promise<boolean> {
  await passwordWindow?.show();
  return passwordWindow !== undefined;
}

/** Closes the password window. Call it after the main window has opened. */
export async function closePasswordWindow(): Promise<void> {
  await passwordWindow?.destroy();
}
