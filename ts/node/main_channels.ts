/** Everything that a page may ask of the main process. */
import { initAttachmentsChannel } from './attachments/attachment_channel';
import { serveDataFiles } from './channels/data_files';
import { serveLogs } from './channels/logs';
import { servePassword } from './channels/password';
import { serveSettings } from './channels/settings';
import type { ShellActions } from './channels/shell_actions';
import { serveUpdates } from './channels/updates';
import { serveWindows } from './channels/windows';
import { getUserDataPath } from './config/user_data_path';
import { eraseAccount } from './erase_account';
import type { MainLogs } from './logs/main_logger';
import { databaseLock } from './open_database';
import type { AppRuntime } from './runtime';
import { initializeSqlChannel } from './sql_channel';

/** Once, before the first window. What needs the database fails until it is open. */
export async function serveChannels(
  runtime: AppRuntime,
  logs: MainLogs,
  shell: ShellActions,
): Promise<void> {
  initializeSqlChannel(runtime);
  runtime.handle('erase-sql-key', eraseAccount);
  serveLogs(runtime, logs);
  servePassword(runtime, databaseLock, shell);
  serveSettings(runtime, shell);
  serveUpdates(runtime, shell);
  serveWindows(runtime, shell);
  serveDataFiles(runtime);
  await initAttachmentsChannel(runtime, { userDataPath: getUserDataPath() });
}
