/** Which window opens when, and what closing it means. */
import { setTimeout } from 'node:timers/promises';
import { BrowserError } from '../../runtime';
import { Errors } from '../types/Errors';
import * as log from '../util/logger';
import { isMacOS } from '../util/OS';
import { setupMenu } from './application_menu';
import { userConfig } from './config/stores';
import { getUserDataPath } from './config/user_data_path';
import { findNetwork } from './deployment';
import { showMessageBox, writeClipboardText } from './desktop';
import type { MainLogs } from './logs/main_logger';
import { captureGeometry, createWindow, getMainWindow, showWindow } from './main_window';
import { databaseLock } from './open_database';
import { closePasswordWindow, isPasswordWindowOpen, showPasswordWindow } from './password_window';
import { applyPermissions } from './permissions';
import { startAppSuspensionBlocker } from './power_saver_inhibitor';
import { quit } from './quit';
import { getRuntime } from './runtime';
import { showStartupFailure } from './startup_failure';
import { createTrayIcon, updateTrayMenu } from './tray_icon';
import { windowShouldQuit } from './window_state';

/** So long the runtime needs until the browser's process runs. */
const BROWSER_HEAD_START_MS = 20;

export async function openFirstWindow(logs: MainLogs): Promise<void> {
  const mayAskForPassword = userConfig.get('dbHasPassword') || userConfig.get('isPasswordChanging');
  if (mayAskForPassword && !(await openDatabase())) {
    log.info('showing password window');
    await showPasswordWindow();
    return;
  }
  log.info('showing main window');
  // this process opens the database while the browser starts, which takes about as long
  const databaseIsOpen = mayAskForPassword || setTimeout(BROWSER_HEAD_START_MS).then(openDatabase);
  await showMainWindow(logs, databaseIsOpen);
}

/** The answer comes when the main window is there, which closes the one that asked. */
export async function logIn(logs: MainLogs, passPhrase: string): Promise<string | null> {
  const refusal = await databaseLock.openWithPassword(passPhrase);
  if (refusal) return refusal;
  await showMainWindow(logs, true);
  return null;
}

export async function showOpenWindow(): Promise<void> {
  if (isPasswordWindowOpen()) await showPasswordWindow();
  else await showWindow();
}

export function showTrayIcon(): void {
  createTrayIcon({ getMainWindow, quit: () => void quit() });
}

/** False when the user has to give the password. Never resolves when the application has to end. */
async function openDatabase(): Promise<boolean> {
  try {
    return await databaseLock.openWithStoredKey();
  } catch (error) {
    await showStartupFailure(error as Error, getUserDataPath(), {
      showMessageBox,
      writeToClipboard: writeClipboardText,
      exit: exitCode => void quit({ exitCode }),
    });
    return new Promise(() => {});
  }
}

async function showMainWindow(logs: MainLogs, databaseIsOpen: unknown): Promise<void> {
  const onClosed = () => void quit();
  try {
    await createWindow({ databaseIsOpen, canClose: mayClose, onClosed });
  } catch (error) {
    if (error instanceof BrowserError) throw error;
    log.error(`the main window did not open, or was closed at once: ${Errors.toString(error)}`);
    await quit();
  }
  await closePasswordWindow();
  setupMenu(logs);
  if (usesTrayIcon()) showTrayIcon();
  await applyPermissions();
  startAppSuspensionBlocker();
  await findNetwork(deployment => {
    for (const window of getRuntime().windows) window.notify('deployment-found', deployment);
  });
}

/** With the tray in use the window hides and the messenger goes on; otherwise its end is the end. */
async function mayClose(): Promise<boolean> {
  if (windowShouldQuit()) return true;
  if (usesTrayIcon() || isMacOS()) {
    await captureGeometry();
    await getMainWindow()?.hide();
    updateTrayMenu();
  } else {
    void quit();
  }
  return false;
}

function usesTrayIcon(): boolean {
  const isWanted = ['--start-in-tray', '--use-tray-icon'].some(flag => process.argv.includes(flag));
  return isWanted || userConfig.get('startInTray') === true;
}
