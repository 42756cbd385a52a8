import { getCurrentDeployment } from '../settings/deployment';
import { userConfig } from '../settings/stores';
import { getUserDataPath } from '../settings/user_data_path';
import { windowFocus } from '../windows/window_focus';
import { createDatabaseLock } from './database_lock';
import * as database from './lifecycle';

export const databaseLock = createDatabaseLock({
  config: userConfig,
  database,
  open: (key, passwordAttempt) =>
    database.initializeSql({
      configDir: getUserDataPath(),
      key,
      passwordAttempt,
      community: getCurrentDeployment(),
      windows: windowFocus,
    }),
});
