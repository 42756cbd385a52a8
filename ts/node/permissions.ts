/** The browser permissions of our pages. All others are refused. */
import { log } from '../util/logger';
import { getRuntime } from './runtime';
import { userConfig } from './settings/stores';

/** Sets the permissions according to the settings, also in open windows. */
export async function applyPermissions(): Promise<void> {
  const hasMedia = userConfig.get('mediaPermissions') === true;
  log.info(`camera and microphone are ${hasMedia ? 'allowed' : 'refused'}`);
  await getRuntime().setPermissions({
    notifications: true,
    camera: hasMedia,
    microphone: hasMedia,
  });
}
