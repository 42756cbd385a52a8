/** What the browser lets our pages do. Everything that is not named here is refused. */
import * as log from '../util/logger';
import { userConfig } from './config/stores';
import { getRuntime } from './runtime';

/** Takes effect in the open windows at once. */
export async function applyPermissions(): Promise<void> {
  const hasMedia = userConfig.get('mediaPermissions') === true;
  log.info(`camera and microphone are ${hasMedia ? 'allowed' : 'refused'}`);
  await getRuntime().setPermissions({
    notifications: true,
    camera: hasMedia,
    microphone: hasMedia,
  });
}
