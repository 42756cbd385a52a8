import { eraseUserData } from './erase_user_data';
import { ephemeralConfig, userConfig } from './settings/stores';
import { getUserDataPath } from './settings/user_data_path';

/**
 * The last step of deleting the account. The page has emptied and removed the database by then; what
 * an earlier step left goes too, since nothing of it can be read without the key.
 */
export function eraseAccount(): void {
  userConfig.remove();
  ephemeralConfig.remove();
  eraseUserData(getUserDataPath());
}
