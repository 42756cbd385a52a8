/** What users take out of the application goes where they say. */
import { existsSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { showSaveDialog } from '../../../runtime';
import { tr } from '../../localization/locale_tools';
import { log } from '../../util/logger';
import type { AppRuntime } from '../runtime';
import { ephemeralConfig } from '../settings/stores';
import { findUserFolder } from './user_folders';

export function serveSavedFiles(runtime: AppRuntime): void {
  runtime.handle('save-file', async (window, suggestedName, bytes) => {
    // the name may come from another person, who has no say in the folder
    const defaultPath = join(findFolder(), basename(suggestedName));
    const file = await showSaveDialog({ title: tr('save'), defaultPath }, window);
    if (file) {
      await writeFile(file, bytes);
      rememberFolder(dirname(file));
    }
    return file !== null;
  });
}

/** The file is saved, whatever happens here. */
function rememberFolder(saveFolder: string): void {
  try {
    ephemeralConfig.set('saveFolder', saveFolder);
  } catch (error) {
    log.warn('the folder for saved files was not remembered:', error);
  }
}

/** The one that was used last, if it is still there. */
function findFolder(): string {
  const last = ephemeralConfig.get('saveFolder');
  return last && existsSync(last) ? last : findUserFolder('Downloads');
}
