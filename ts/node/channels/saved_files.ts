/** Saves files at a place that the user chooses. */
import { existsSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { showSaveDialog } from '../../../runtime';
import { tr } from '../../localization/locale_tools';
import { log } from '../../util/logger';
import { replaceFile } from '../fs_utility';
import type { AppRuntime } from '../runtime';
import { ephemeralConfig } from '../settings/stores';
import { findUserFolder } from './user_folders';

export function serveSavedFiles(runtime: AppRuntime): void {
  runtime.handle('save-file', async (window, suggestedName, bytes) => {
    // The name may come from another person, so ignore any folder in it.
    const defaultPath = join(findFolder(), basename(suggestedName));
    const file = await showSaveDialog({ title: tr('save'), defaultPath }, window);
    if (file) {
      await replaceFile(file, bytes);
      rememberFolder(dirname(file));
    }
    return file !== null;
  });
}

/** Stores the folder for the next time. Only logs errors, since the file itself is saved. */
function rememberFolder(saveFolder: string): void {
  try {
    ephemeralConfig.set('saveFolder', saveFolder);
  } catch (error) {
    log.warn('could not store the folder of the saved file:', error);
  }
}

/** Returns the folder that was used last, if it still exists, or the default. */
function findFolder(): string {
  const last = ephemeralConfig.get('saveFolder');
  return last && existsSync(last) ? last : findUserFolder('Downloads');
}
