/** The run profile: environment and instance. Determined before the path of the user-data folder is read. */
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

/** Also sets both variables for later readers. An installed application ignores their values. */
export function decideRunProfile(env: NodeJS.ProcessEnv, isInstalled: boolean): RunProfile {
  env.NODE_ENV = isInstalled ? 'production' : env.NODE_ENV || 'development';
  if (isInstalled) env.NODE_APP_INSTANCE = '';
  return { environment: env.NODE_ENV, instance: env.NODE_APP_INSTANCE ?? '' };
}
