// Only one process at a time prepares and builds this checkout; others wait until it has ended.
import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import os from 'node:os';

const LOCK = 'dist/.lock';
const LOOK_AGAIN_MS = 200;
/**
 * A lock file is empty until its owner has written its process id. If it is still empty after this time, its
 * owner has crashed.
 */
const WRITING_MS = 5000;

/** Waits for the lock. Returns a function that releases it, which also happens when this process ends. */
export function lockCheckout() {
  mkdirSync('dist', { recursive: true });
  let waitsFor;
  while (!createLock()) {
    const owner = readLock();
    if (isAbandoned(owner)) rmSync(LOCK, { force: true });
    else if (owner && owner !== waitsFor) {
      console.log(`Waiting until process ${owner} has prepared this folder …`);
      waitsFor = owner;
    }
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, LOOK_AGAIN_MS);
  }
  const unlock = () => {
    process.off('exit', unlock);
    rmSync(LOCK, { force: true });
  };
  process.on('exit', unlock);
  return unlock;
}

function createLock() {
  try {
    writeFileSync(LOCK, String(process.pid), { flag: 'wx' });
    return true;
  } catch (error) {
    if (error.code === 'EEXIST') return false;
    if (isReadOnly(error)) return true;
    throw error;
  }
}

/** Returns true if another user, such as root, owns the checkout. Then it can be used, but not changed. */
export const isReadOnly = ({ code }) => ['EACCES', 'EROFS'].includes(code);

/** Returns the process id of the lock's owner, or 0 if the file is empty or missing. */
function readLock() {
  try {
    return Number(readFileSync(LOCK, 'utf8'));
  } catch {
    return 0;
  }
}

function isAbandoned(owner) {
  const lock = statSync(LOCK, { throwIfNoEntry: false });
  if (!lock) return false;
  const isOfEarlierBoot = lock.mtimeMs < Date.now() - os.uptime() * 1000;
  if (isOfEarlierBoot || owner === process.pid) return true;
  return owner ? !isRunning(owner) : Date.now() - lock.mtimeMs > WRITING_MS;
}

export function isRunning(processId) {
  try {
    process.kill(processId, 0);
  } catch (error) {
    return error.code === 'EPERM';
  }
  try {
    // After a restart of the computer, another program may have the same process id. So check that it is
    // Node.js.
    return readFileSync(`/proc/${processId}/cmdline`, 'utf8').includes('node');
  } catch {
    return process.platform !== 'linux';
  }
}
