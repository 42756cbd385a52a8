/** Asks for files and folders, in the desktop's dialog or in ours if there is none. */
import path from 'node:path';
import type { DialogParent } from './dialog_surface';
import { askPortal } from './file_portal';
import { askTool, type FileQuestion } from './file_tool';
import { askByOwnDialog } from './own_file_dialog';

/** Asks where to save a file. Resolves to its path, or to null if the dialog was closed. */
export async function showSaveDialog(
  options: { title: string; defaultPath: string },
  parent?: DialogParent,
): Promise<string | null> {
  const [file = null] = await ask(
    { ...options, defaultPath: path.resolve(options.defaultPath) },
    parent,
  );
  return file;
}

/** Asks for files or folders. Resolves to their paths, or to an empty list if the dialog was closed. */
export function showOpenDialog(
  options: { title: string; isFolder?: boolean; canChooseMany?: boolean },
  parent?: DialogParent,
): Promise<string[]> {
  return ask(options, parent);
}

async function ask(question: FileQuestion, parent?: DialogParent): Promise<string[]> {
  // Keeps the process alive while it waits for the desktop's dialog.
  const keepAlive = setInterval(() => {}, 60_000);
  try {
    return (
      (await askPortal(question)) ??
      (await askTool(question)) ??
      (await askByOwnDialog(question, parent))
    );
  } finally {
    clearInterval(keepAlive);
  }
}
