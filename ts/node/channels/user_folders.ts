/*
 * Finds the user's desktop or download folder, and falls back to the home folder if it does not
 * exist.
 */
import { existsSync, readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';

/** Reads the folder's path from the system, because its name is translated. */
export function findUserFolder(name: 'Desktop' | 'Downloads'): string {
  const home = homedir();
  const key = name === 'Desktop' ? 'DESKTOP' : 'DOWNLOAD';
  const settings = join(process.env.XDG_CONFIG_HOME || join(home, '.config'), 'user-dirs.dirs');
  const named = existsSync(settings)
    ? new RegExp(`^XDG_${key}_DIR="(.+)"`, 'm').exec(readFileSync(settings, 'utf8'))?.[1]
    : undefined;
  // With the home folder "/home/me", the entry "$HOME/Bureau" becomes "/home/me/Bureau". Without
  // an entry, the English name is used.
  const folder = named?.replace('$HOME', home) ?? join(home, name);
  return existsSync(folder) ? folder : home;
}
