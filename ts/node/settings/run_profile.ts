/**
 * The run profile: the environment, such as "production", and the instance. Each instance has its own
 * user-data folder, so that several can run on one computer.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { getAppRootPath } from './app_root_path';

export interface RunProfile {
  environment: string;
  instance: string;
}

/** True for an installed application, which unlike a checkout does not contain the source code. */
export const isPackaged = !existsSync(join(getAppRootPath(), 'ts', 'mains'));

export const runProfile = decideRunProfile(process.env, isPackaged);

/**
 * Reads the run profile from NODE_ENV and NODE_APP_INSTANCE. An installed application overwrites both
 * variables.
 */
export function decideRunProfile(env: NodeJS.ProcessEnv, isInstalled: boolean): RunProfile {
  env.NODE_ENV = isInstalled ? 'production' : env.NODE_ENV || 'development';
  if (isInstalled) env.NODE_APP_INSTANCE = '';
  return { environment: env.NODE_ENV, instance: env.NODE_APP_INSTANCE ?? '' };
}
