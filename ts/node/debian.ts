import { existsSync, readFileSync } from 'node:fs';
import { isLinux } from '../util/OS';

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

export function isRunningViaAppImage(): boolean {
  return isLinux() && Boolean(process.env.APPIMAGE);
}
