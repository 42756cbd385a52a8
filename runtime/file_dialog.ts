/** Asks for files and folders: by the desktop's own dialog where there is one, else by ours. */
import path from 'node:path';
import type { DialogParent } from './dialog_surface';
import { askPortal } from './file_portal';
import { askTool } from './file_tool';
import { askByOwnDialog } from './own_file_dialog';

export type FileQuestion = {
  title: string;
  /** A dialog for saving: the file that it proposes. */
  defaultPath?: string;
  isFolder?: boolean;
  canChooseMany?: boolean;
};

/** Null when somebody closed the dialog. */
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

/** Nothing when somebody closed the dialog. */
export function showOpenDialog(
  options: { title: string; isFolder?: boolean; canChooseMany?: boolean },
  parent?: DialogParent,
): Promise<string[]> {
  return ask(options, parent);
}

async function ask(question: FileQuestion, parent?: DialogParent): Promise<string[]> {
  // Whatever the desktop's dialog needs of us, an idle process would end.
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
