import { existsSync, readFileSync } from 'node:fs';
import { isLinux } from '../util/os';
import { getAppRootPath } from './settings/app_root_path';

/** Debian itself and what is made from it. `root` is where the system's files lie. */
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

/** What is started out of somebody else's AppImage inherits its variables, but does not lie in it. */
export function isRunningViaAppImage(): boolean {
  const { APPIMAGE, APPDIR } = process.env;
  return isLinux() && Boolean(APPIMAGE && APPDIR) && getAppRootPath().startsWith(`${APPDIR}/`);
}
