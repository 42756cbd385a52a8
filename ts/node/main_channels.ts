/** Registers the handlers for all requests that pages send to the main process. */
import { initAttachmentsChannel } from './attachments/attachment_channel';
import { serveDataFiles } from './channels/data_files';
import { serveLogs } from './channels/logs';
import { servePassword } from './channels/password';
import { serveSavedFiles } from './channels/saved_files';
import { serveSettings } from './channels/settings';
import type { ShellActions } from './channels/shell_actions';
import { serveUpdates } from './channels/updates';
import { serveWindows } from './channels/windows';
import { databaseLock } from './database/open_database';
import { initializeSqlChannel } from './database/sql_channel';
import { beginErasure } from './erasure_mark';
import type { MainLogs } from './logs/main_logger';
import { resetDevice } from './reset_device';
import type { AppRuntime } from './runtime';
import { getUserDataPath } from './settings/user_data_path';
import { createStatusFiles } from './status_files';

/**
 * Registers all handlers. Call it once before opening a window. Requests to the database reject until it is
 * open.
 */
export async function serveChannels(
  runtime: AppRuntime,
  logs: MainLogs,
  shell: ShellActions,
): Promise<void> {
  // The handler is registered while the database may still be locked, so pages can already send
  // requests.
  initializeSqlChannel(runtime);
  runtime.handle('begin-erasure', () => beginErasure(getUserDataPath()));
  // `resetDevice` sets the erasure mark itself, so it doesn't depend on an earlier "begin-erasure"
  // request. It takes no parameters and ignores what the handler is given.
  runtime.handle('erase-user-data', resetDevice);
  serveLogs(runtime, logs);
  servePassword(runtime, databaseLock, shell);
  serveSettings(runtime, shell);
  serveUpdates(runtime, shell);
  serveWindows(runtime, shell);
  serveDataFiles(runtime);
  serveSavedFiles(runtime);
  // Both handlers below share this object. The user-data path is read once here, whereas
  // "begin-erasure" looks it up for each request.
  const statusFiles = createStatusFiles(getUserDataPath());
  // Drops the window and passes the remaining arguments on unchanged.
  runtime.handle('write-status-file', (_window, ...status) => statusFiles.write(...status));
  runtime.handle('delete-status-file', (_window, ...status) => statusFiles.remove(...status));
  // The only step that is awaited. If it rejects, the handlers above are already registered, but
  // the caller gets the error.
  await initAttachmentsChannel(runtime, { userDataPath: getUserDataPath() });
}
