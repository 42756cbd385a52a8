import type { Stats } from 'node:fs';
import { readdir, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import path from 'node:path';
import { drawFileList, drawMessageBox } from './dialog_look';
import { type Ask, type DialogParent, withDialogs } from './dialog_surface';
import type { FileQuestion } from './file_tool';

/**
 * A simple file dialog for desktops without one. Never show it in the parent's page: a script there could
 * read the list of files, or choose one itself.
 */
export async function askByOwnDialog(
  question: FileQuestion,
  parent?: DialogParent,
): Promise<string[]> {
  const files = await withDialogs(question.title, undefined, ask => chooseFiles(question, ask));
  if (parent?.isPageThere) await parent.show();
  return files;
}

export async function chooseFiles(
  { title, defaultPath, isFolder, canChooseMany }: FileQuestion,
  ask: Ask,
): Promise<string[]> {
  let folder = defaultPath ? path.dirname(defaultPath) : homedir();
  let name = defaultPath && path.basename(defaultPath);
  let complaint = '';
  for (;;) {
    const content = await listFolder(folder, Boolean(defaultPath) || isFolder === true);
    const page = drawFileList({ title, folder, name, complaint, canChooseMany, ...content });
    const { button, fields } = await ask(page);
    const { file: files = [], folder: [typedFolder] = [folder] } = fields;
    if (button === '') return [];
    complaint = '';
    if (defaultPath) name = files[0];
    if (button !== 'accept') {
      folder = path.join(folder, button);
      continue;
    }
    const chosen = (files.length > 0 ? files : [typedFolder]).map(file =>
      path.resolve(folder, file),
    );
    const found = await findFile(chosen[0]);
    if (found?.isDirectory() && !isFolder) folder = chosen[0];
    else if (defaultPath && (await findFile(path.dirname(chosen[0])))?.isDirectory()) {
      if (!found || (await mayReplace(chosen[0], ask))) return chosen;
    } else if (found && !defaultPath) return chosen;
    else complaint = `There is no "${defaultPath ? path.dirname(chosen[0]) : chosen[0]}".`;
  }
}

/** Lists a folder. Returns an empty list if we may not read it. */
async function listFolder(folder: string, hasFoldersOnly: boolean) {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  const list = (areFolders: boolean) =>
    entries
      .filter(entry => entry.isDirectory() === areFolders && !entry.name.startsWith('.'))
      .map(entry => entry.name)
      .sort((a, b) => a.localeCompare(b));
  return { folders: list(true), files: hasFoldersOnly ? [] : list(false) };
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
