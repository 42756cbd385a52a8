import { mkdir, readFile, readlink, rm, rmdir } from 'node:fs/promises';
import path from 'node:path';
import { BrowserError } from './browser_error';

/** A browser whose application was killed notices it at once, and is gone well within this time. */
const WAIT_FOR_LAST_BROWSER_MS = 5000;
const LOCK_FILES = ['SingletonLock', 'SingletonSocket', 'SingletonCookie'];

/** Makes the folder ready for a browser: nobody else may use it, and no old lock may be left. */
export async function prepareProfile(folder: string): Promise<void> {
  await mkdir(folder, { recursive: true, mode: 0o700 });
  await waitForLastBrowser(folder);
  await unlockProfile(folder);
}

/** A browser that was killed leaves its lock, which on a renamed machine would stop the next one. */
export async function unlockProfile(folder: string): Promise<void> {
  const socket = await readlink(path.join(folder, 'SingletonSocket')).catch(() => undefined);
  if (socket) await removeSocketFolder(path.dirname(socket));
  for (const file of LOCK_FILES) await rm(path.join(folder, file), { force: true });
}

/** It lies among the machine's temporary files. Only what the browser puts there is removed. */
async function removeSocketFolder(folder: string): Promise<void> {
  for (const file of LOCK_FILES) await rm(path.join(folder, file), { force: true });
  await rmdir(folder).catch(() => {});
}

async function waitForLastBrowser(folder: string): Promise<void> {
  const giveUpAt = Date.now() + WAIT_FOR_LAST_BROWSER_MS;
  while (await isInUse(folder)) {
    if (Date.now() > giveUpAt) {
      throw new BrowserError('PROFILE_IN_USE', `Another program is using "${folder}".`);
    }
    await new Promise(resolve => setTimeout(resolve, 50));
  }
}

/** The lock is a link to nowhere that names its owner: "machine-12345". */
async function isInUse(folder: string): Promise<boolean> {
  const owner = await readlink(path.join(folder, 'SingletonLock')).catch(() => '');
  const processId = Number(owner.split('-').at(-1));
  if (!processId) return false;
  try {
    process.kill(processId, 0);
  } catch {
    return false;
  }
  if (process.platform !== 'linux') return true;
  // After the machine went down, any program may have got the number.
  const command = await readFile(`/proc/${processId}/cmdline`, 'utf8').catch(() => '');
  return command.includes(`--user-data-dir=${folder}`);
}
