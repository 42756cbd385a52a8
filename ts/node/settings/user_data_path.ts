import { mkdirSync, realpathSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { log } from '../../util/logger';
import { type RunProfile, runProfile } from './run_profile';

const FOLDER_NAME = 'ZeltoApp';

let userDataPath: string | undefined;

/** The folder of this run profile. It exists, and links on the way are resolved. */
export function getUserDataPath(): string {
  if (!userDataPath) {
    const folder = join(getAppDataPath(), nameUserDataFolder(runProfile));
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    userDataPath = realpathSync(folder);
    log.info(`userData: ${userDataPath}`);
  }
  return userDataPath;
}

export function nameUserDataFolder({ environment, instance }: RunProfile): string {
  if (environment === 'production' && !instance) return FOLDER_NAME;
  return [FOLDER_NAME, environment, instance].filter(Boolean).join('-');
}

/** Where applications keep their folders for this user. */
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
