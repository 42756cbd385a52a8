/** Starts the application, up to the first window. */
import { realpathSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { BrowserError, showMessageBox, writeClipboardText } from '../../runtime';
import { CONSTANTS } from '../../zuvodizu/constants';
import { isVessaLocaleSet } from '../localization/shared';
import { log } from '../util/logger';
import { isErasureUnfinished } from './erasure_mark';
import { setErrorDesktop } from './global_errors';
import { initializeMainProcessLogger } from './logs/main_logger';
import { quit, quitOnSignals, restart } from './quit';
import { type AppRuntime, startAppRuntime } from './runtime';
import { getAppRootPath } from './settings/app_root_path';
import { APP_NAME, APP_VERSION } from './settings/application_names';
import { loadLocalizedDictionary } from './settings/locale';
import { getUserDataPath } from './settings/user_data_path';
import { getUserLocale } from './settings/user_locale';
import { becomeSingleInstance } from './single_instance';
import { getMainWindow } from './windows/main_window';
import { isClosing, openFirstWindow, showOpenWindow } from './windows/start_windows';

/** Starts the worker that processes images for pages. `workerFile` is its script. */
type ServeImageWorker = (runtime: AppRuntime, workerFile: string) => void;

export async function startApplication(serveImageWorker: ServeImageWorker): Promise<void> {
  if (!(await becomeSingleInstance(openAgain))) {
    log.info('quitting; we are the second instance');
    process.exit(0);
  }
  quitOnSignals();
  if (isErasureUnfinished(getUserDataPath())) (await import('./reset_device')).finishErasure();
  const logs = initializeMainProcessLogger(getUserDataPath());
  log.info(`app ready, version ${APP_VERSION}`);
  log.info(`configuration library ${CONSTANTS.ZUVODIZU_UTIL_VERSION}`);
  await loadLocale();
  try {
    const runtime = startAppRuntime();
    runtime.once('browserGone', reason => void endWithoutBrowser(reason));
    // Resolve the symbolic link now, since it may point to a newer build when the worker starts.
    const scripts = realpathSync(join(getAppRootPath(), 'dist/node'));
    protectBuild(dirname(scripts));
    serveImageWorker(runtime, join(scripts, 'image_worker.mjs'));
    setErrorDesktop({
      showMessageBox: box => showMessageBox({ kind: 'error', ...box }),
      writeToClipboard: writeClipboardText,
      quit,
    });
    await openFirstWindow(logs);
  } catch (error) {
    if (!(error instanceof BrowserError)) throw error;
    await quit({ exitCode: 1, lastWords: error.message });
  }
}

/**
 * Called when the user starts the application while it is running. Shows the window, or restarts the
 * application if it is closing.
 */
function openAgain(): void {
  if (!isClosing()) {
    void showOpenWindow();
    return;
  }
  getMainWindow()?.notify('started-again');
  void restart();
}

/** Marks this build as used. `scripts/build.mjs` does not delete it while this process runs. */
function protectBuild(folder: string): void {
  try {
    writeFileSync(join(folder, 'users', String(process.pid)), '');
  } catch {
    // Ignore the error: only development builds have the folder `users`.
  }
}

async function loadLocale(): Promise<void> {
  if (isVessaLocaleSet()) return;
  const appLocale = getUserLocale();
  const { crowdinLocale } = await loadLocalizedDictionary({ appLocale });
  log.info(`appLocale is ${appLocale}`);
  log.info(`crowdin locale is ${crowdinLocale}`);
}

async function endWithoutBrowser(reason: string): Promise<void> {
  log.error(`the browser is gone: ${reason}`);
  const lastWords = `${APP_NAME} lost its window and has to be started again.`;
  await quit({ exitCode: 1, lastWords });
}
