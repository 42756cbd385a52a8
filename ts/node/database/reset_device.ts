import { Errors } from '../../util/describe_error';
import { log } from '../../util/logger';
import { ephemeralConfig, userConfig } from '../settings/stores';
import { getUserDataPath } from '../settings/user_data_path';
import { removeDB } from './lifecycle';

/**
 * For somebody who forgot the password: the next start is a first one. Attachments and logs stay. A
 * database that cannot be removed keeps its key.
 */
export function resetDevice(): void {
  const folder = getUserDataPath();
  log.info('Remove DB: removing.', folder);
  try {
    removeDB(folder);
    userConfig.remove();
    ephemeralConfig.remove();
  } catch (error) {
    log.error(`Remove DB: Failed to remove configs. ${Errors.toString(error)}`);
  }
}
