/** Starts the desktop runtime. */
import { readFileSync, realpathSync } from 'node:fs';
import { join } from 'node:path';
import {
  type Runtime,
  type AppWindow as RuntimeWindow,
  registerErrors,
  startRuntime,
} from '../../runtime';
import type { AppContract } from '../shared/contract';
import { isTestIntegration } from '../util/env_vars';
import { errorClasses } from '../util/errors';
import { createFileHandler } from './protocol_filter';
import { getAppRootPath } from './settings/app_root_path';
import { config } from './settings/config';
import { makeTlsProfiles } from './settings/tls_profiles';
import { getUserDataPath } from './settings/user_data_path';

export type AppRuntime = Runtime<AppContract>;
export type AppWindow = RuntimeWindow<AppContract>;

/** The host name of our pages. It cannot exist on a network. */
const PAGE_HOST = 'pages.zelto.invalid';

/**
 * Relative to the application's root folder. The icon is embedded as a PNG data URL, so the file
 * is read only at the start.
 */
const FIRST_ICON = 'assets/images/vessa/vessa_icon_32.png';

/**
 * Stays undefined until `startRuntime` has returned, which is how `getRuntime` knows whether the
 * start has happened.
 */
let runtime: AppRuntime | undefined;

export function startAppRuntime(): AppRuntime {
  registerErrors(errorClasses);
  // The options are computed first, on the calling thread: an unusable user-data folder, a missing
  // icon or a missing `dist/page` throws here, and `runtime` keeps its former value.
  runtime = startRuntime<AppContract>({
    profileFolder: join(getUserDataPath(), 'browser'),
    appName: 'zelto-app',
    icon: `data:image/png;base64,${readFileSync(join(getAppRootPath(), FIRST_ICON), 'base64')}`,
    host: PAGE_HOST,
    answerPage: createFileHandler({
      pages: realpathSync(join(getAppRootPath(), 'dist/page')),
      userData: getUserDataPath(),
    }),
    tlsProfiles: makeTlsProfiles(config.get('deployment')),
    hasDebuggingPort: isTestIntegration(),
  });
  return runtime;
}

/**
 * Throws instead of returning undefined, so callers need no check, but they must not call it
 * before `startAppRuntime`, for example while modules load.
 */
export function getRuntime(): AppRuntime {
  if (!runtime) throw new Error('The desktop runtime has not started yet');
  return runtime;
}
