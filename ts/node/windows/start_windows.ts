/**
 * Opens the password window or the main window at start, and decides what happens when the user closes it.
 */
import { setImmediate, setTimeout } from 'node:timers/promises';
import { BrowserError, showMessageBox, writeClipboardText } from '../../../runtime';
import { Errors } from '../../util/describe_error';
import { log } from '../../util/logger';
import { isLoopback } from '../../util/loopback';
import { isMacOS } from '../../util/os';
import { prepareForLostKey } from '../database/database_key';
import { reportUncaughtException } from '../global_errors';
import type { MainLogs } from '../logs/main_logger';
import { applyPermissions } from '../permissions';
import { startAppSuspensionBlocker } from '../power_saver_inhibitor';
import { quit, restart } from '../quit';
import { getRuntime } from '../runtime';
import { findNetwork, getCurrentDeployment } from '../settings/deployment';
import { userConfig } from '../settings/stores';
import { getUserDataPath } from '../settings/user_data_path';
import { closeAbout } from './about_window';
import { createMenuBar } from './application_menu';
import { captureGeometry, createWindow, getMainWindow, showWindow } from './main_window';
import { closePasswordWindow, focusPasswordWindow, showPasswordWindow } from './password_window';
import { createTrayIcon, hideInTray, isTrayIconShown } from './tray_icon';
import { windowShouldQuit } from './window_state';

/** The services are loaded after this pause, so that they do not delay the start of the browser. */
const BROWSER_HEAD_START_MS = 20;
const BROWSER_END_MS = 5000;

/** Never resolves. Awaiting it stops the start while the application quits. */
const NEVER = new Promise<never>(() => {});

type Services = Promise<typeof import('../services')>;

/** True once the user has closed the window, even while we still wait for the end of the browser. */
let isWindowClosed = false;

export async function openFirstWindow(logs: MainLogs): Promise<void> {
  prepareForLostKey(getUserDataPath());
  const services = setTimeout(BROWSER_HEAD_START_MS).then(() => startServices(logs));
  const isOpen = services.then(openDatabase).catch(error => {
    reportUncaughtException(error);
    return NEVER;
  });
  // If the last change of the password was interrupted, only opening the database shows whether it has a
  // password.
  const needsPassword = userConfig.get('isPasswordChanging')
    ? !(await isOpen)
    : userConfig.get('dbHasPassword') === true;
  log.info(`showing ${needsPassword ? 'password' : 'main'} window`);
  if (needsPassword) await openOrQuit(() => showPasswordWindow(isOpen, quitAfterClosing));
  else await showMainWindow(logs, isOpen);
}

async function startServices(logs: MainLogs): Services {
  const services = await import('../services');
  await services.serveChannels(getRuntime(), logs, {
    showTrayIcon,
    showWindow: showOpenWindow,
    closeAbout,
    restart,
    /**
     * Opens the database, then the main window. Resolves to an error text if the database can't be opened.
     */
    async logIn(passPhrase) {
      const refusal = await services.databaseLock.openWithPassword(passPhrase);
      if (refusal) return refusal;
      try {
        await showMainWindow(logs, true);
      } catch (error) {
        // Close the database, because the password window opens it again when the user tries again.
        if (!getMainWindow()) services.closeDatabase();
        throw error;
      }
      return null;
    },
  });
  return services;
}

export async function showOpenWindow(): Promise<void> {
  if (!(await focusPasswordWindow())) await showWindow();
}

/** Returns true if the application is quitting or will quit in a moment. */
export function isClosing(): boolean {
  return isWindowClosed || windowShouldQuit();
}

function showTrayIcon(): void {
  createTrayIcon({ getMainWindow, quit: () => void quit() });
}

/**
 * Opens the database. Resolves to false if it needs a password. Never resolves if the application has to
 * quit.
 */
async function openDatabase({
  databaseLock,
  showStartupFailure,
}: Awaited<Services>): Promise<boolean> {
  try {
    return await databaseLock.openWithStoredKey();
  } catch (error) {
    await showStartupFailure(error as Error, getUserDataPath(), {
      showMessageBox: box => showMessageBox({ kind: 'error', ...box }),
      writeToClipboard: writeClipboardText,
      exit: exitCode => void quit({ exitCode }),
    });
    return NEVER;
  }
}

async function showMainWindow(logs: MainLogs, isReady: unknown): Promise<void> {
  const menuBar = createMenuBar(logs);
  await openOrQuit(() =>
    createWindow({ menuBar, isReady, canClose: mayClose, onClosed: quitAfterClosing }),
  );
  await closePasswordWindow();
  if (usesTrayIcon()) showTrayIcon();
  startAppSuspensionBlocker();
  // If setting the permissions fails, pages get none, but the application still works.
  await applyPermissions().catch(error => log.error(Errors.toString(error)));
  await findNetwork(deployment => {
    for (const window of getRuntime().windows) window.notify('deployment-found', deployment);
  });
  // A test network on this computer works without internet. Tell the browser that it is online even then.
  if (getCurrentDeployment().SEED_URLS.every(isLoopback)) getMainWindow()?.setOnline(true);
}

/**
 * Quits because a window has closed. If it was the last one, waits for the end of the browser first: if it has
 * crashed, the event `browserGone` makes the application show an error and quit.
 */
async function quitAfterClosing(): Promise<void> {
  isWindowClosed = true;
  // After a crash, the other windows close a moment later.
  await setImmediate();
  if (!windowShouldQuit() && getRuntime().windows.size === 0) {
    await Promise.race([getRuntime().waitForBrowserEnd(), setTimeout(BROWSER_END_MS)]);
  }
  await quit();
}

/** Quits if the window is closed while it is opening. */
async function openOrQuit(open: () => Promise<void>): Promise<void> {
  try {
    await open();
  } catch (error) {
    if (error instanceof BrowserError) throw error;
    log.error(`a window did not open: ${Errors.toString(error)}`);
    await quitAfterClosing();
  }
}

/**
 * Called when the user closes the window. Hides it on macOS or if there is a tray icon. Otherwise quits the
 * application.
 */
async function mayClose(): Promise<boolean> {
  if (windowShouldQuit()) return true;
  if ((usesTrayIcon() && (await isTrayIconShown())) || isMacOS()) {
    await captureGeometry();
    const window = getMainWindow();
    if (window) await hideInTray(window);
  } else {
    void quit();
  }
  return false;
}

function usesTrayIcon(): boolean {
  const isWanted = ['--start-in-tray', '--use-tray-icon'].some(flag => process.argv.includes(flag));
  return isWanted || userConfig.get('startInTray') === true;
}
