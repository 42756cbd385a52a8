/** Ends the application. All ways to quit use these functions. */
import { spawn } from 'node:child_process';
import { showErrorBox } from '../../runtime';
import { DURATION } from '../util/constants';
import { Errors } from '../util/describe_error';
import { log } from '../util/logger';
import { raceAgainstTime } from '../util/promise';
import { isRunningViaAppImage } from './debian';
import { stopAppSuspensionBlocker } from './power_saver_inhibitor';
import { getRuntime } from './runtime';
import { APP_NAME } from './settings/application_names';
import { releaseInstance } from './single_instance';
import { captureGeometry, getMainWindow } from './windows/main_window';
import { destroyTrayIcon } from './windows/tray_icon';
import { windowMarkShouldQuit } from './windows/window_state';

const SHUTDOWN_TIMEOUT = DURATION.MINUTES;

let ending: Promise<void> | undefined;
let shouldStartAgain = false;

interface QuitOptions {
  exitCode?: number;
  /**
   * A message to the user, shown after everything is closed. The process ends when the user has closed it.
   */
  lastWords?: string;
}

/** Saves and closes everything, then ends the process. The promise never resolves. */
export function quit(options: QuitOptions = {}): Promise<void> {
  ending ??= end(options);
  return ending;
}

/** Quits and starts the application again, after closing the database and releasing the user-data folder. */
export function restart(): Promise<void> {
  shouldStartAgain = true;
  return quit();
}

export function quitOnSignals(): void {
  onSignals(signal => {
    log.warn(`Received ${signal}, shutting down...`);
    void quit();
  });
}

function onSignals(listener: (signal: string) => void): void {
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, listener);
}

async function end({ exitCode = 0, lastWords }: QuitOptions): Promise<void> {
  log.info('the application ends');
  windowMarkShouldQuit();
  stopAppSuspensionBlocker();
  destroyTrayIcon();
  await captureGeometry();
  await requestShutdown();
  // Normally the page has closed the database by now. But if the page has crashed or did not answer, the
  // database is still open.
  await attempt('close the database', async () => (await import('./database/lifecycle')).close());
  await attempt('close the windows', () => getRuntime().quit());
  await attempt('free the user-data folder', releaseInstance);
  if (lastWords) {
    log.error(lastWords);
    onSignals(() => process.exit(exitCode));
    await showErrorBox(APP_NAME, lastWords);
  }
  if (shouldStartAgain) startAgain();
  process.exit(exitCode);
}

/** Waits until the page has saved everything. Never rejects, so that quitting always continues. */
export async function requestShutdown(): Promise<void> {
  const window = getMainWindow();
  if (!window) return;
  log.info('requestShutdown: Requesting close of mainWindow...');
  void window.hide().catch(() => {});
  try {
    const answer = window.call('get-ready-for-shutdown');
    const makeError = () => new Error('Response never received; forcing shutdown.');
    await raceAgainstTime(answer, SHUTDOWN_TIMEOUT, makeError);
    log.info('requestShutdown: Response received');
  } catch (error) {
    log.error(`requestShutdown error: ${Errors.toString(error)}`);
  }
}

async function attempt(what: string, step: () => unknown): Promise<void> {
  try {
    await step();
  } catch (error) {
    log.error(`could not ${what}: ${Errors.toString(error)}`);
  }
}

/** Starts the AppImage file itself, because its mounted content disappears with this process. */
function startAgain(): void {
  const [program, script, ...args] = process.argv;
  const [command, ...ownArgs] = isRunningViaAppImage()
    ? [String(process.env.APPIMAGE)]
    : [program, ...process.execArgv, script];
  spawn(command, [...ownArgs, ...args], { detached: true, stdio: 'ignore' }).unref();
}
