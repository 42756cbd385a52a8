/*
 * Builds the application's database lock from the user's settings, the database functions and a
 * callback that opens the database with a given key.
 */
import { userConfig } from './config/stores';
import { getUserDataPath } from './config/user_data_path';
import * as database from './database/lifecycle';
import { createDatabaseLock } from './database_lock';
import { getCurrentDeployment } from './deployment';
import { windowFocus } from './window_focus';

export const databaseLock = createDatabaseLock({
  config: userConfig,
  database,
  // Folder and deployment are looked up at each opening, not when this module loads.
  open: (key, passwordAttempt) =>
    database.initializeSql({
      configDir: getUserDataPath(),
      key,
      passwordAttempt,
      community: getCurrentDeployment(),
      windows: windowFocus,
    }),
});
