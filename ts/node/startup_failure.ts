/** Tells the user why the database cannot be opened. Never deletes it without asking. */
import { tr, tStripped } from '../localization/locale_tools';
import { log } from '../util/logger';
import { redactAll } from '../util/privacy';
import { DatabaseFailure, isDamage, isDiskFull, WrongDatabaseKeyError } from './database/failures';
import { eraseUserData } from './erase_user_data';

/** Functions of the desktop that the dialog needs. */
interface FailureDesktop {
  /** Resolves to the index of the chosen button. */
  showMessageBox(box: {
    message: string;
    detail?: string;
    buttons: string[];
    defaultId: number;
  }): Promise<number>;
  writeToClipboard(text: string): void | Promise<void>;
  exit(code: number): void;
}

/**
 * Shows the error and ends the application. The user can copy the error, and delete the data if it cannot be
 * read any more.
 */
export async function showStartupFailure(
  error: Error,
  configDir: string,
  desktop: FailureDesktop,
): Promise<void> {
  log.error('Database startup error:', error.stack);
  let detail = describe(error);
  for (;;) {
    const choice = await desktop.showMessageBox({
      message: tr('errorDatabase'),
      detail,
      buttons: [tr('errorCopyAndQuit'), ...(isDataLost(error) ? [tr('clearDataAll')] : [])],
      defaultId: 0,
    });
    if (choice !== 1) {
      await desktop.writeToClipboard(`Database startup error:\n\n${detail}`);
      break;
    }
    if (!(await confirmErasing(desktop))) continue;
    try {
      eraseUserData(configDir);
      break;
    } catch (failure) {
      detail = describe(failure as Error);
    }
  }
  desktop.exit(1);
}

/**
 * Returns the text that the password window shows after a failed attempt. Only a `WrongDatabaseKeyError`
 * means that the password was wrong.
 */
export function describeFailedLogin(error: unknown): string {
  return error instanceof WrongDatabaseKeyError
    ? tr('passwordIncorrect')
    : `${tr('errorDatabase')}: ${explain(error as Error) ?? redactAll((error as Error).message)}`;
}

async function confirmErasing(desktop: FailureDesktop): Promise<boolean> {
  const choice = await desktop.showMessageBox({
    message: tr('clearDeviceDescription'),
    buttons: [tr('cancel'), tr('clearDevice')],
    defaultId: 0,
  });
  return choice === 1;
}

function describe(error: Error): string {
  return explain(error) ?? redactAll(error.stack ?? error.message);
}

function isDataLost(error: Error): boolean {
  if (isDiskFull(error)) return false;
  return error instanceof DatabaseFailure
    ? error.explanation !== 'databaseErrorNewer'
    : isDamage(error);
}

function explain(error: Error): string | undefined {
  if (isDiskFull(error)) return tStripped('databaseErrorDiskFull');
  return error instanceof DatabaseFailure ? tStripped(error.explanation) : undefined;
}
