/** The browser permissions of our pages. All others are refused. */
import { log } from '../util/logger';
import { getRuntime } from './runtime';
import { userConfig } from './settings/stores';

/**
 * Allows or forbids all windows to use the camera and the microphone, as the user has chosen in the settings.
 */
export async function applyPermissions(): Promise<void> {
  const hasMedia = userConfig.get('mediaPermissions') === true;
  log.info(`camera and microphone are ${hasMedia ? 'allowed' : 'refused'}`);
  await getRuntime().setPermissions({
    notifications: true,
    camera: hasMedia,
    microphone: hasMedia,
  });
}
