/** Asks where to save a file, in the desktop's dialog or in ours if there is none. */
import path from 'node:path';
import type { DialogParent } from './dialog_surface';
import { askPortal } from './file_portal';
import { askTool, type FileQuestion } from './file_tool';
import { askByOwnDialog } from './own_file_dialog';

/** The second half of a double click comes within this time. */
const DOUBLE_CLICK_MS = 1000;

/** When the open file dialogs were opened, by their window. */
const openedAt = new Map<DialogParent | undefined, number>();

/**
 * Asks where to save a file. Resolves to its path, or to null if the dialog was closed. Also resolves to null for
 * the second half of a double click on "Save". Later clicks open another dialog, because the first one may be hidden
 * behind the window, or the desktop may have lost it.
 */
export async function showSaveDialog(
  { title, defaultPath }: FileQuestion,
  parent?: DialogParent,
): Promise<string | null> {
  const now = performance.now();
  if (now - (openedAt.get(parent) ?? -Infinity) < DOUBLE_CLICK_MS) return null;
  const question = { title, defaultPath: path.resolve(defaultPath) };
  // Keeps the process alive while it waits for the desktop's dialog.
  const keepAlive = setInterval(() => {}, 60_000);
  openedAt.set(parent, now);
  try {
    for (const ask of [askPortal, askTool]) {
      const answer = await ask(question);
      if (answer !== undefined) return answer;
    }
    return await askByOwnDialog(question, parent);
  } finally {
    clearInterval(keepAlive);
    openedAt.delete(parent);
  }
}
