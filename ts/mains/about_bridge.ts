/** Sets the properties of `window` in the about window. */
import { getOSRelease } from '../shared/application_info';
import { startRecord } from './connect';

const { theme, environment, version, commitHash, appInstance } = startRecord;

export const aboutBridge = {
  theme,
  getOSRelease: () => getOSRelease(startRecord),
  getEnvironment: () => environment,
  getVersion: () => version,
  getCommitHash: () => commitHash,
  getAppInstance: () => appInstance,
};

Object.assign(window, aboutBridge);
