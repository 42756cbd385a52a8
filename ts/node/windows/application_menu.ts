import { exportLogs } from '../channels/logs';
import type { MainLogs } from '../logs/main_logger';
import { quit } from '../quit';
import { APP_VERSION } from '../settings/application_names';
import { getCurrentDeployment } from '../settings/deployment';
import { showAbout } from './about_window';
import { getMainWindow, showWindow } from './main_window';
import { createTemplate } from './menu';
import { openLink } from './open_link';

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
  getMainWindow()?.setMenuBar(template);
}
