/** What users take out of the application goes where they say. */
import { writeFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { showSaveDialog } from '../../../runtime';
import { tr } from '../../localization/locale_tools';
import type { AppRuntime } from '../runtime';
import { findUserFolder } from './user_folders';

export function serveSavedFiles(runtime: AppRuntime): void {
  runtime.handle('save-file', async (window, suggestedName, bytes) => {
    // the name may come from another person, who has no say in the folder
    const defaultPath = join(findUserFolder('Downloads'), basename(suggestedName));
    const file = await showSaveDialog({ title: tr('save'), defaultPath }, window);
    if (file) await writeFile(file, bytes);
    return file !== null;
  });
}
