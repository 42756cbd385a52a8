// Only one process at a time prepares and builds this checkout; others wait until it has ended.
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';

const LOCK = 'dist/.lock';
const LOOK_AGAIN_MS = 200;

/** Returns a function that lets the next process in. The end of this process does the same. */
export function lockCheckout() {
  mkdirSync('dist', { recursive: true });
  let waitsFor;
  while (!createLock()) {
    const owner = readLock();
    if (!isRunning(owner)) rmSync(LOCK, { force: true });
    else if (owner !== waitsFor) {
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
    throw error;
  }
}

/** Returns this process's own id for a file that is only just being written. */
function readLock() {
  try {
    return Number(readFileSync(LOCK, 'utf8')) || process.pid;
  } catch {
    return process.pid;
  }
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
