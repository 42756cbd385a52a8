import type { Stats } from 'node:fs';
import { readdir, stat } from 'node:fs/promises';
import path from 'node:path';
import { drawFolder, drawMessageBox } from './dialog_look';
import { type Ask, type DialogParent, withDialogWindow } from './dialog_surface';
import type { FileQuestion } from './file_tool';

/** The windows whose file dialog is open. */
const asking = new Set<DialogParent | undefined>();

/**
 * A simple file dialog for desktops without one. Never show it in the parent's page: a script there could
 * read the list of folders, or choose a file itself. Resolves to null if the parent's last dialog is still open.
 */
export async function askByOwnDialog(
  question: FileQuestion,
  parent?: DialogParent,
): Promise<string | null> {
  if (asking.has(parent)) return null;
  asking.add(parent);
  try {
    return await withDialogWindow(question.title, parent, ask => chooseFile(question, ask));
  } finally {
    asking.delete(parent);
    if (parent?.isPageThere) await parent.show();
  }
}

export async function chooseFile(
  { title, defaultPath }: FileQuestion,
  ask: Ask,
): Promise<string | null> {
  let folder = path.dirname(defaultPath);
  let name = path.basename(defaultPath);
  let complaint = '';
  for (;;) {
    const folders = await listFolders(folder);
    const { button, fields } = await ask(drawFolder({ title, folder, folders, name, complaint }));
    if (button === '') return null;
    complaint = '';
    [name = ''] = fields.file ?? [];
    if (button !== 'accept') {
      folder = path.join(folder, button);
      continue;
    }
    const chosen = path.resolve(folder, name);
    const found = await findFile(chosen);
    if (found?.isDirectory()) folder = chosen;
    else if ((await findFile(path.dirname(chosen)))?.isDirectory()) {
      if (!found || (await mayReplace(chosen, ask))) return chosen;
    } else complaint = `There is no "${path.dirname(chosen)}".`;
  }
}

/** Lists the folders in a folder. Returns an empty list if we may not read it. */
async function listFolders(folder: string): Promise<string[]> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  return entries
    .filter(entry => entry.isDirectory() && !entry.name.startsWith('.'))
    .map(entry => entry.name)
    .sort((a, b) => a.localeCompare(b));
}

function findFile(file: string): Promise<Stats | undefined> {
  return stat(file).catch(() => undefined);
}

async function mayReplace(file: string, ask: Ask): Promise<boolean> {
  const message = `"${file}" exists already. Do you want to replace it?`;
  const buttons = ['Replace', 'Cancel'];
  const { button } = await ask(drawMessageBox({ kind: 'warning', message, buttons, defaultId: 1 }));
  return button === '0';
}
