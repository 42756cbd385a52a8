import { existsSync, readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { showSaveDialog } from '../../../runtime';
import type { MainLogs } from '../logs/main_logger';
import type { AppRuntime } from '../runtime';
import { getMainWindow } from '../windows/main_window';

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
  return logs.exportLogs({
    askMainWindow: window ? () => window.call('additional-log-data-request') : null,
    desktopPath: findDesktopPath(),
    chooseFile: options => showSaveDialog(options, window),
  });
}

/** Its name is in the user's language, and some have none. */
function findDesktopPath(): string {
  const home = homedir();
  const settings = join(process.env.XDG_CONFIG_HOME || join(home, '.config'), 'user-dirs.dirs');
  const named = existsSync(settings)
    ? /^XDG_DESKTOP_DIR="(.+)"/m.exec(readFileSync(settings, 'utf8'))?.[1]
    : undefined;
  const folder = named?.replace('$HOME', home) ?? join(home, 'Desktop');
  return existsSync(folder) ? folder : home;
}
