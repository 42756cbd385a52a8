/** Hands web addresses and folders to the desktop's own programs. */
import { spawn } from 'node:child_process';
import { stat } from 'node:fs/promises';
import path from 'node:path';

const OPENER = process.platform === 'darwin' ? 'open' : 'xdg-open';
/**
 * If the program that opens a page has not failed within this time, it counts as successful. Don't wait for
 * its end, because some programs run until the browser is closed.
 */
const FAILS_WITHIN_MS = 5000;

/** Opens a web page in the user's browser. Resolves to false if that fails or `url` is no web address. */
export async function openExternal(url: string): Promise<boolean> {
  const address = URL.canParse(url) ? new URL(url) : undefined;
  if (!address || !['http:', 'https:'].includes(address.protocol)) return false;
  return runOpener(address.href);
}

/** Opens a folder in the file manager. Resolves to false if that fails. */
export async function openFolder(folder: string): Promise<boolean> {
  if (!path.isAbsolute(folder)) return false;
  const isFolder = await stat(folder).then(
    found => found.isDirectory(),
    () => false,
  );
  return isFolder && runOpener(folder);
}

/** Passes the target as a single argument without a shell, so that it cannot contain commands. */
function runOpener(target: string): Promise<boolean> {
  const opened = new Promise<boolean>(resolve => {
    const opener = spawn(OPENER, [target], { stdio: 'ignore', detached: true });
    const timer = setTimeout(() => resolve(true), FAILS_WITHIN_MS);
    const finish = (isDone: boolean) => {
      clearTimeout(timer);
      resolve(isDone);
    };
    opener.once('error', () => finish(false));
    opener.once('exit', code => finish(code === 0));
    opener.unref();
  });
  // Starting a program throws an error if its argument is longer than the system allows.
  return opened.catch(() => false);
}
