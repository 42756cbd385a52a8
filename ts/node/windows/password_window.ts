/** Asks for the application password while the database is locked. */

import { type AppWindow, getRuntime } from '../runtime';
import { APP_NAME } from '../settings/application_names';
import { describeStart } from '../start_record';
import { BACKGROUND_COLOR } from './main_window';
import { moveIntoView } from './move_into_view';
import { captureClicks } from './open_link';
import { reloadCrashedPage } from './reload_crashed_page';
import { addTextMenu } from './spell_check';
import { getDefaultWindowSize, MINIMUM_SIZE } from './window_geometry';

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
    backgroundColor: BACKGROUND_COLOR,
    bounds,
    minimumSize: MINIMUM_SIZE,
    startRecord: async () => {
      await isReady;
      return describeStart('classic-dark');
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
  await moveIntoView(window, bounds, {});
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
