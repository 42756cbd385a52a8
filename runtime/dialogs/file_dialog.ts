/** Asks where to save a file, in the desktop's dialog or in ours if there is none. */
import path from 'node:path';
import type { DialogParent } from './dialog_surface';
import { askPortal } from './file_portal';
import { askTool, type FileQuestion } from './file_tool';
import { askByOwnDialog } from './own_file_dialog';

/** The windows whose file dialog is open. */
const asking = new Set<DialogParent | undefined>();

/**
 * Asks where to save a file. Resolves to its path, or to null if the dialog was closed. Also resolves to null if
 * the window's last dialog is still open, for example after a double click on "Save".
 */
export async function showSaveDialog(
  { title, defaultPath }: FileQuestion,
  parent?: DialogParent,
): Promise<string | null> {
  if (asking.has(parent)) return null;
  const question = { title, defaultPath: path.resolve(defaultPath) };
  // Keeps the process alive while it waits for the desktop's dialog.
  const keepAlive = setInterval(() => {}, 60_000);
  asking.add(parent);
  try {
    for (const ask of [askPortal, askTool]) {
      const answer = await ask(question);
      if (answer !== undefined) return answer;
    }
    return await askByOwnDialog(question, parent);
  } finally {
    clearInterval(keepAlive);
    asking.delete(parent);
  }
}
