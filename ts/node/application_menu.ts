/*
 * Fills the menu bar of the main window. The template gets the platform and callbacks for its
 * actions, so the links are looked up only when the user chooses an item.
 */
import { showAbout } from './about_window';
import { APP_VERSION } from './application_names';
import { exportLogs } from './channels/logs';
import { getCurrentDeployment } from './deployment';
import type { MainLogs } from './logs/main_logger';
import { getMainWindow, showWindow } from './main_window';
import { createTemplate } from './menu';
import { openLink } from './open_link';
import { quit } from './quit';

export function setupMenu(logs: MainLogs): void {
  const template = createTemplate({
    platform: process.platform,
    showAbout: () => void showAbout(),
    showWindow: () => void showWindow(),
    saveDebugLog: () => void exportLogs(logs),
    openReleaseNotes: () =>
      void openLink(`${getCurrentDeployment().RELEASE_NOTES_URL}${APP_VERSION}`),
    openSupportPage: () => void openLink(getCurrentDeployment().SUPPORT_URL),
    quit: () => void quit(),
  });
  // Does nothing without a main window, so call this once the window exists.
  getMainWindow()?.setMenuBar(template);
}
