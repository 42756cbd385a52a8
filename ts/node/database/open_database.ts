/*
 * Creates the one database lock that this module exports, and gives it the settings, the lifecycle
 * functions and a way to open the database. The lock supplies the key, and the rest is gathered
 * here.
 */
import { type MessageBox, showMessageBox } from '../../../runtime';
import { tr, tStripped } from '../../localization/locale_tools';
import { getCurrentDeployment } from '../settings/deployment';
import { userConfig } from '../settings/stores';
import { getUserDataPath } from '../settings/user_data_path';
import { getMainWindow } from '../windows/main_window';
import { windowFocus } from '../windows/window_focus';
import { createDatabaseLock } from './database_lock';
import * as database from './lifecycle';

export const databaseLock = createDatabaseLock({
  config: userConfig,
  database,
  // Path and deployment are looked up at each opening, not when the module loads.
  open: (key, passwordAttempt) =>
    database.initializeSql({
      configDir: getUserDataPath(),
      key,
      passwordAttempt,
      community: getCurrentDeployment(),
      windows: windowFocus,
      showRescue,
    }),
});

function showRescue(count: number): void {
  const message = tStripped('databaseRepaired', { count });
  const box: MessageBox = {
    kind: 'warning',
    title: tr('errorDatabase'),
    message,
    buttons: [tr('okay')],
  };
  // Not awaited, so the caller goes on while the box is still open.
  void showMessageBox(box, getMainWindow());
}
