import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { ephemeralConfig, userConfig } from './config/stores';
import { getUserDataPath } from './config/user_data_path';

/** The last step of deleting the account, once the database is gone. */
export function eraseSettings(): void {
  userConfig.remove();
  ephemeralConfig.remove();
  rmSync(join(getUserDataPath(), 'zelto-status'), { recursive: true, force: true });
}
