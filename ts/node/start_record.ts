/** Collects the values that each page gets when it starts, such as versions, folders and settings. */
import { arch, platform, release, type } from 'node:os';
import { getBrowserLocale, getCrowdinLocale } from '../localization/shared';
import type { StartRecord } from '../shared/contract';
import { getAppRootPath } from './settings/app_root_path';
import { APP_NAME, APP_VERSION } from './settings/application_names';
import { config } from './settings/config';
import { getCurrentDeployment } from './settings/deployment';
import { isPackaged, runProfile } from './settings/run_profile';
import { userConfig } from './settings/stores';
import { getUserDataPath } from './settings/user_data_path';

/** Prefixes of the environment variables that pages read: run profile, language and feature flags. */
const PAGE_VARIABLES = [
  'FILE_SERVER_',
  'GROUPV2_',
  'LANGUAGE',
  'LOCAL_DEVNET_',
  'NODE_APP_INSTANCE',
  'TEST_FILE_SERVER_',
  'VELTRO_',
  'VESSA_',
];

export function describeStart(theme: string): StartRecord {
  return {
    name: APP_NAME,
    version: APP_VERSION,
    // The build replaces `process.env.BUILD_COMMIT_HASH` by the hash of the commit.
    commitHash: config.get('commitHash') || process.env.BUILD_COMMIT_HASH || '',
    giphyApiKey: config.get('giphyApiKey'),
    environment: runProfile.environment,
    appInstance: runProfile.instance,
    nodeVersion: process.versions.node,
    isPackaged,
    platform: platform(),
    osType: type(),
    osRelease: release(),
    architecture: arch(),
    crowdinLocale: getCrowdinLocale(),
    systemLocale: getBrowserLocale(),
    userDataPath: getUserDataPath(),
    rootPath: getAppRootPath(),
    env: pickPageVariables(process.env),
    hasProxy: Boolean(process.env.HTTPS_PROXY || process.env.https_proxy),
    theme,
    mediaPermissions: userConfig.get('mediaPermissions') === true,
    callMediaPermissions: userConfig.get('callMediaPermissions') === true,
    autoUpdate: readAutoUpdate(),
    isKeyLost: userConfig.get('isKeyLost') === true,
    deployment: getCurrentDeployment(),
  };
}

/** Automatic updates are on unless the user has switched them off. */
function readAutoUpdate(): boolean {
  const value: unknown = userConfig.get('autoUpdate');
  return typeof value === 'boolean' ? value : true;
}

function pickPageVariables(env: NodeJS.ProcessEnv): Record<string, string> {
  const isForPages = (name: string) => PAGE_VARIABLES.some(prefix => name.startsWith(prefix));
  return Object.fromEntries(
    Object.entries(env).filter((entry): entry is [string, string] => isForPages(entry[0])),
  );
}
