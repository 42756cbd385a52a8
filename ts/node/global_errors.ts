/** Handles uncaught errors of the main process: logs and shows them, then quits. */
import { PageGoneError } from '../../runtime';
import { ConnectionClosedError } from '../../runtime/browser/connection';
import { Errors } from '../util/describe_error';
import { log } from '../util/logger';
import { hideSecrets, redactAll } from '../util/privacy';
import { reallyJsonStringify } from '../util/really_json_stringify';
import { logCrash } from './logs/crash_log';
import { APP_NAME, APP_VERSION } from './settings/application_names';
import { UnusableFolderError } from './settings/user_data_path';

/** What is needed to show an error. These functions become available during the start. */
interface ErrorDesktop {
  /** Resolves to the index of the chosen button. */
  showMessageBox(box: { message: string; detail: string; buttons: string[] }): Promise<number>;
  writeToClipboard(text: string): void | Promise<void>;
  quit(): Promise<void>;
}

type Reason = 'uncaughtException' | 'unhandledRejection';

const TITLES: Record<Reason, string> = {
  uncaughtException: 'Unhandled Error',
  unhandledRejection: 'Unhandled Promise Rejection',
};
const BUTTONS = ['Quit', 'Copy error and quit'];
const QUIT_WITHIN_MS = 1000;

let desktop: ErrorDesktop | undefined;
let showErrorBox: (title: string, content: string) => unknown = () => {};
let isEnding = false;

/**
 * Registers the handlers for uncaught errors. `simpleBox` shows an error before the desktop functions are
 * available.
 */
export function addHandler(simpleBox: typeof showErrorBox): void {
  showErrorBox = simpleBox;
  process.on('uncaughtException', reportUncaughtException);
  process.on('unhandledRejection', reason => void report('unhandledRejection', reason));
}

export function setErrorDesktop(readyDesktop: ErrorDesktop): void {
  desktop = readyDesktop;
}

export function reportUncaughtException(error: unknown): void {
  // Writing to a closed terminal fails. Ignore that.
  if ((error as Error | null)?.message === 'write EPIPE') return;
  void report('uncaughtException', error);
}

/** Logs and shows the error, then quits. Continues even if one of these steps fails. */
async function report(reason: Reason, thrown: unknown): Promise<void> {
  // These errors only mean that a window was closed before it had answered a request, so don't quit.
  if (thrown instanceof PageGoneError || thrown instanceof ConnectionClosedError) {
    log.warn(`A window did not answer: ${thrown.message}`);
    return;
  }
  if (thrown instanceof UnusableFolderError) {
    await showErrorBox(APP_NAME, thrown.message);
    process.exit(1);
  }
  const text = hideSecrets(Errors.toString(toError(thrown)));
  const redacted = redactAll(text);
  await attempt(() => logCrash('main', { reason, error: redacted }));
  await attempt(() => log.error(`${TITLES[reason]}:`, redacted));
  // Show only the first error, since the application then ends.
  if (isEnding) return;
  isEnding = true;
  await attempt(() =>
    desktop ? show(desktop, TITLES[reason], redacted) : showErrorBox(TITLES[reason], text),
  );
  setTimeout(() => process.exit(1), QUIT_WITHIN_MS);
  await attempt(() => desktop?.quit());
  process.exit(1);
}

async function show(desktop: ErrorDesktop, title: string, text: string): Promise<void> {
  const choice = await desktop.showMessageBox({ message: title, detail: text, buttons: BUTTONS });
  if (choice !== 1) return;
  await desktop.writeToClipboard(
    `${title}\n\n${text}\n\nApp Version: ${APP_VERSION}\nOS: ${process.platform}`,
  );
}

function toError(thrown: unknown): Error {
  if (thrown instanceof Error) return thrown;
  return new Error(`Promise rejected with a non-error: ${reallyJsonStringify(thrown)}`);
}

async function attempt(step: () => unknown): Promise<void> {
  try {
    await step();
  } catch (error) {
    process.stderr.write(`${Errors.toString(error)}\n`);
  }
}
