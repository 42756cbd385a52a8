import { ephemeralConfig, userConfig } from './config/stores';
import { getUserDataPath } from './config/user_data_path';
import { eraseUserData } from './erase_user_data';

/**
 * The last step of deleting the account. The page has emptied and removed the database by then; what
 * an earlier step left goes too, since nothing of it can be read without the key.
 */
export function eraseAccount(): void {
  userConfig.remove();
  ephemeralConfig.remove();
  eraseUserData(getUserDataPath());
}
