import { ephemeralConfig, userConfig } from './config/stores';
import { getUserDataPath } from './config/user_data_path';
import { eraseUserData } from './erase_user_data';

/** Without the key nothing of the rest could be read, so all of it goes, also what an earlier step left. */
export function eraseSettings(): void {
  userConfig.remove();
  ephemeralConfig.remove();
  eraseUserData(getUserDataPath());
}
