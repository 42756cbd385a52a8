import { mkdir, readFile, readlink, rm, rmdir } from 'node:fs/promises';
import path from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { BrowserError } from './browser_error';

/**
 * If the application was killed, its browser may still be running. The next start waits this long for it to
 * end, which normally happens much sooner.
 */
const WAIT_FOR_LAST_BROWSER_MS = 5000;
const LOCK_FILES = ['SingletonLock', 'SingletonSocket', 'SingletonCookie'];

/**
 * Prepares the browser's profile folder: creates it, waits until no other browser uses it, and removes old
 * locks.
 */
export async function prepareProfile(folder: string): Promise<void> {
  await mkdir(folder, { recursive: true, mode: 0o700 });
  await waitForLastBrowser(folder);
  await unlockProfile(folder);
}

/**
 * Removes the lock of a browser that was killed. The lock contains the computer's name. If the computer was
 * renamed since, no browser would start with this profile.
 */
export async function unlockProfile(folder: string): Promise<void> {
  const socket = await readlink(path.join(folder, 'SingletonSocket')).catch(() => undefined);
  if (socket) await removeSocketFolder(path.dirname(socket));
  for (const file of LOCK_FILES) await rm(path.join(folder, file), { force: true });
}

/** Removes the folder with the browser's socket, which is in the system's temporary folder. */
async function removeSocketFolder(folder: string): Promise<void> {
  for (const file of LOCK_FILES) await rm(path.join(folder, file), { force: true });
  await rmdir(folder).catch(() => {});
}

async function waitForLastBrowser(folder: string): Promise<void> {
  const start = performance.now();
  for (;;) {
    const processId = await findBrowserUsing(folder);
    if (!processId) return;
    const waited = performance.now() - start;
    // On other systems than Linux, we do not know whether the process is a browser, so don't kill it. And a
    // process that waits for a broken disk or driver can't be killed.
    const isHopeless = process.platform !== 'linux' || waited > 2 * WAIT_FOR_LAST_BROWSER_MS;
    if (waited > WAIT_FOR_LAST_BROWSER_MS) {
      if (isHopeless) {
        throw new BrowserError('PROFILE_IN_USE', `Another program is using "${folder}".`);
      }
      endHungBrowser(processId);
    }
    await setTimeout(50);
  }
}

/** Kills the browser, which would otherwise prevent every later start. */
function endHungBrowser(processId: number): void {
  try {
    process.kill(processId, 'SIGKILL');
  } catch {
    // The browser has just ended.
  }
}

/**
 * Returns the process id of the browser that has locked the profile, or 0 if none is running. The lock is a
 * symbolic link to a name such as "machine-12345", which ends with this id.
 */
async function findBrowserUsing(folder: string): Promise<number> {
  const owner = await readlink(path.join(folder, 'SingletonLock')).catch(() => '');
  const processId = Number(owner.split('-').at(-1));
  if (!processId) return 0;
  try {
    process.kill(processId, 0);
  } catch {
    return 0;
  }
  if (process.platform !== 'linux') return processId;
  // After a crash of the computer, another program may have this process id. So check that it is a browser
  // with our profile.
  const command = await readFile(`/proc/${processId}/cmdline`, 'utf8').catch(() => '');
  return command.includes(`--user-data-dir=${folder}`) ? processId : 0;
}
