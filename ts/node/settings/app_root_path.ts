import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** The folder that holds the application: its scripts, pages and images. */
export function getAppRootPath(): string {
  let folder = import.meta.dirname;
  while (!existsSync(join(folder, 'package.json')) && dirname(folder) !== folder) {
    folder = dirname(folder);
  }
  return folder;
}
