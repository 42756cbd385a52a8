// Only one process at a time prepares and builds this checkout; others wait until it has ended.
import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import os from 'node:os';

const LOCK = 'dist/.lock';
const LOOK_AGAIN_MS = 200;
/** How long a lock may be without its owner's number, which is written right after the file is made. */
const WRITING_MS = 5000;

/** Returns a function that lets the next process in. The end of this process does the same. */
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

/** True for a checkout that somebody else has prepared, such as root. It can be used, but not changed. */
export const isReadOnly = ({ code }) => ['EACCES', 'EROFS'].includes(code);

/** Returns 0 if the file has no number, or is gone. */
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
    // After a restart of the computer another program may have got the number.
    return readFileSync(`/proc/${processId}/cmdline`, 'utf8').includes('node');
  } catch {
    return process.platform !== 'linux';
  }
}
