import { accessSync, constants, mkdirSync, realpathSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { log } from '../../util/logger';
import { APP_NAME } from './application_names';
import { type RunProfile, runProfile } from './run_profile';

const FOLDER_NAME = 'ZeltoApp';

/** The user-data folder cannot be used. The message can be shown to the user. */
export class UnusableFolderError extends Error {
  constructor(folder: string, cause: unknown) {
    const { code } = cause as NodeJS.ErrnoException;
    const message = `${APP_NAME} can't write to the folder that keeps your messages (${code}): ${folder}`;
    super(message, { cause });
  }
}

let userDataPath: string | undefined;

/**
 * Returns the folder with the user's data, with symbolic links resolved. Creates it if needed. Each
 * environment and each instance of the application has its own.
 */
export function getUserDataPath(): string {
  if (!userDataPath) {
    const folder = join(getAppDataPath(), nameUserDataFolder(runProfile));
    try {
      mkdirSync(folder, { recursive: true, mode: 0o700 });
      accessSync(folder, constants.W_OK);
    } catch (error) {
      throw new UnusableFolderError(folder, error);
    }
    userDataPath = realpathSync(folder);
    log.info(`userData: ${userDataPath}`);
  }
  return userDataPath;
}

export function nameUserDataFolder({ environment, instance }: RunProfile): string {
  if (environment === 'production' && !instance) return FOLDER_NAME;
  return [FOLDER_NAME, environment, instance].filter(Boolean).join('-');
}

/** Returns the system's folder for application data of this user. */
function getAppDataPath(): string {
  switch (process.platform) {
    case 'win32':
      return process.env.APPDATA || join(homedir(), 'AppData', 'Roaming');
    case 'darwin':
      return join(homedir(), 'Library', 'Application Support');
    default:
      return process.env.XDG_CONFIG_HOME || join(homedir(), '.config');
  }
}
