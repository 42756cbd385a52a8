import { eraseUserData } from './erase_user_data';
import { ephemeralConfig, userConfig } from './settings/stores';
import { getUserDataPath } from './settings/user_data_path';

/** The next start is a first one. */
export function resetDevice(): void {
  // their files would come back with the next change
  userConfig.remove();
  ephemeralConfig.remove();
  eraseUserData(getUserDataPath());
}
