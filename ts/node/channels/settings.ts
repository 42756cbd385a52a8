/**
 * Reads and changes the settings that are stored in `config.json`. The main process needs them, some even
 * before the database is open.
 */

import { applyPermissions } from '../permissions';
import type { AppRuntime } from '../runtime';
import { userConfig } from '../settings/stores';
import type { ShellActions } from './shell_actions';

export function serveSettings(runtime: AppRuntime, { showTrayIcon }: ShellActions): void {
  runtime.handle('get-start-in-tray', () => userConfig.get('startInTray'));
  runtime.handle('start-in-tray-on-start', (_window, value) => {
    userConfig.set('startInTray', value);
    // If the setting is switched off, the tray icon stays until the next start.
    if (value) showTrayIcon();
  });
  runtime.handle('get-opengroup-pruning', () => userConfig.get('opengroupPruning'));
  runtime.handle('set-opengroup-pruning', (_window, value) => {
    userConfig.set('opengroupPruning', value);
  });
  runtime.handle('set-media-permissions', async (_window, value) => {
    userConfig.set('mediaPermissions', value);
    await applyPermissions();
  });
  runtime.handle('set-call-media-permissions', async (_window, value) => {
    userConfig.set('callMediaPermissions', value);
    await applyPermissions();
  });
}
