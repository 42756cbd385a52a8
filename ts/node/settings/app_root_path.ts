import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** Returns the application's folder with its scripts, pages and images. */
export function getAppRootPath(): string {
  let folder = import.meta.dirname;
  while (!existsSync(join(folder, 'package.json')) && dirname(folder) !== folder) {
    folder = dirname(folder);
  }
  return folder;
}
