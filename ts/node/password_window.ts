/** Asks for the application password while the database is locked. */
import { Errors } from '../types/Errors';
import * as log from '../util/logger';
import { APP_NAME } from './application_names';

import { BACKGROUND_COLOR, getMainWindow } from './main_window';
import { captureClicks } from './open_link';
import { quit } from './quit';
import { type AppWindow, getRuntime } from './runtime';
import { describeStart } from './start_record';
import { getWindowSize, MINIMUM_SIZE } from './window_geometry';

/**
 * Set only after the window has opened, and cleared when it closes, so that the next call opens a
 * new one.
 */
let passwordWindow: AppWindow | undefined;

export async function showPasswordWindow(): Promise<void> {
  if (passwordWindow) {
    await passwordWindow.show();
    return;
  }
  try {
    passwordWindow = await getRuntime().openWindow({
      page: '/password.html',
      title: APP_NAME,
      backgroundColor: BACKGROUND_COLOR,
      bounds: getWindowSize((await getRuntime().getDisplays())[0]?.workArea),
      minimumSize: MINIMUM_SIZE,
      startRecord: () => describeStart('classic-dark'),
    });
  } catch (error) {
    log.warn(`failed to load password window. ${Errors.toString(error)}`);
    // Without this window the user can't enter the password, so the application ends.
    await quit();
    return;
  }
  captureClicks(passwordWindow);
  passwordWindow.once('closed', () => {
    passwordWindow = undefined;
    // Closing the window before there is a main window means giving up, so the application quits.
    // After unlocking, the main window exists and the application goes on.
    if (!getMainWindow()) void quit();
  });
}

export function isPasswordWindowOpen(): boolean {
  return passwordWindow !== undefined;
}

/** Once the main window is there. */
export async function closePasswordWindow(): Promise<void> {
  // Does nothing if no password window is open. Called before the main window exists, it would end
  // the application through the "closed" listener.
  await passwordWindow?.destroy();
}
