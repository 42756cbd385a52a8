import { existsSync, readFileSync } from 'node:fs';
import { isLinux } from '../util/os';
import { getAppRootPath } from './settings/app_root_path';

/** Returns true for Debian and systems based on it. `root` is the folder with the system's files. */
export function isDebianBased(root = ''): boolean {
  if (!isLinux()) return false;
  if (existsSync(`${root}/etc/debian_version`)) return true;
  try {
    const release = readFileSync(`${root}/etc/os-release`, 'utf8');
    return /^ID="?debian"?\s*$/m.test(release) || /^ID_LIKE=.*(debian|ubuntu)/m.test(release);
  } catch {
    return false;
  }
}

/**
 * Returns true if we run from an AppImage. Also checks the path, because child processes of another AppImage
 * inherit its variables.
 */
export function isRunningViaAppImage(): boolean {
  const { APPIMAGE, APPDIR } = process.env;
  return isLinux() && Boolean(APPIMAGE && APPDIR) && getAppRootPath().startsWith(`${APPDIR}/`);
}
