/*
 * Connects the log requests of pages to the log files of the main process. Lines from pages are
 * only received, while the other requests are answered with the logger's result. For an export,
 * the logger gets callbacks for everything that needs a window, so it does not have to know about
 * windows or dialogs itself.
 */
import { showMessageBox, showSaveDialog } from '../../../runtime';
import { tr } from '../../localization/locale_tools';
import type { MainLogs } from '../logs/main_logger';
import type { AppRuntime } from '../runtime';
import { getMainWindow } from '../windows/main_window';
import { findUserFolder } from './user_folders';

export function serveLogs(runtime: AppRuntime, logs: MainLogs): void {
  runtime.listen('log-lines', (_window, lines) => logs.writePageLines(lines));
  runtime.handle('export-logs', () => exportLogs(logs));
  runtime.handle('delete-all-logs', (_window, shouldKeepCurrent) =>
    logs.deleteAllLogs(shouldKeepCurrent),
  );
  runtime.handle('get-logs-folder-size', () => logs.getFolderSize());
}

export function exportLogs(logs: MainLogs): Promise<void> {
  const window = getMainWindow();
  // Without a main window, `askMainWindow` is null, so the logger can tell that there is no page
  // to ask.
  return logs.exportLogs({
    askMainWindow: window ? () => window.call('additional-log-data-request') : null,
    desktopPath: findUserFolder('Desktop'),
    chooseFile: options => showSaveDialog(options, window),
    showFailure: () =>
      showMessageBox(
        {
          kind: 'error',
          title: tr('helpReportABugExportLogs'),
          message: tr('attachmentsSaveError'),
          buttons: [tr('okay')],
        },
        window,
      ),
  });
}
