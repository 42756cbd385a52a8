import { openFolder, setBadgeCount } from '../../../runtime';
import { log } from '../../util/logger';
import { isLoopback } from '../../util/loopback';
import { getItemById } from '../database/calls/items';
import type { AppRuntime } from '../runtime';
import { isPackaged } from '../settings/run_profile';
import { getUserDataPath } from '../settings/user_data_path';
import { getMainWindow, setAutoHideMenuBar } from '../windows/main_window';
import { prefersDarkColors, watchNativeTheme } from '../windows/native_theme';
import { openLink } from '../windows/open_link';
import type { ShellActions } from './shell_actions';

/**
 * The application's launcher file. The desktop shows the number of unread messages on the launcher's icon.
 */
const LAUNCHER = 'zelto-app.desktop';

export function serveWindows(runtime: AppRuntime, shell: ShellActions): void {
  runtime.listen('show-window', () => void shell.showWindow());
  runtime.listen('set-auto-hide-menu-bar', (_window, isHiding) => setAutoHideMenuBar(isHiding));
  runtime.listen('close-about', () => void shell.closeAbout());
  runtime.listen('open-external', (window, url) => void openLink(url, window));
  runtime.listen('open-storage-profile', () => void openFolder(getUserDataPath()));
  runtime.listen('restart', () => void shell.restart());
  runtime.listen('force-exit', () => {
    log.error('Force app exit requested from renderer process');
    process.exit(1);
  });
  runtime.listen(
    'update-badge-count',
    (_window, count) =>
      void setBadgeCount(Number.isFinite(count) && count >= 0 ? count : 0, LAUNCHER),
  );
  runtime.listen('__qa_action', () => void openSeeder());
  runtime.handle('get-native-theme', prefersDarkColors);
  void watchNativeTheme(isDark => getMainWindow()?.notify('native-theme-update', isDark));
  runtime.handle('get-storage-profile', () => getUserDataPath());
  runtime.handle('is-packaged', () => isPackaged);
}

/** Opens a page of the local test network that fills the developer's test account with data. */
async function openSeeder(): Promise<void> {
  const address = process.env.LOCAL_DEVNET_SEEDER_URL;
  if (isPackaged || !address || getItemById('hideRecoveryPassword')?.value) return;
  const mnemonic = getItemById('mnemonic')?.value;
  if (!mnemonic) return;
  // Never send the recovery words to another computer, because they give access to the account.
  if (!isLoopback(address)) {
    log.warn('the test account was not sent: LOCAL_DEVNET_SEEDER_URL names another computer');
    return;
  }
  await openLink(`${address}/#${encodeURIComponent(String(mnemonic))}`, undefined);
}
