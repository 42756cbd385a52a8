/** Where the application runs. Decided once, before anything asks for the user-data folder. */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { getAppRootPath } from './app_root_path';

export interface RunProfile {
  environment: string;
  instance: string;
}

/** A checkout holds its sources, an installed application does not. */
export const isPackaged = !existsSync(join(getAppRootPath(), 'ts', 'mains'));

export const runProfile = decideRunProfile(process.env, isPackaged);

/** Later readers of the two variables see what was decided: an installed application ignores both. */
export function decideRunProfile(env: NodeJS.ProcessEnv, isInstalled: boolean): RunProfile {
  env.NODE_ENV = isInstalled ? 'production' : env.NODE_ENV || 'development';
  if (isInstalled) env.NODE_APP_INSTANCE = '';
  return { environment: env.NODE_ENV, instance: env.NODE_APP_INSTANCE ?? '' };
}
