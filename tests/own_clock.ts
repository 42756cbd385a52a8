/**
 * A clock that only the application and its browser use. A test can set it at any moment:
 *
 *     const clock = makeOwnClock();
 *     const inbox = await startInbox({ env: clock.env });
 *     clock.setAhead(DURATION.WEEKS);
 *     clock.remove();
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

export function makeOwnClock() {
  const folder = mkdtempSync(path.join(tmpdir(), 'zelto-clock-'));
  const library = path.join(folder, 'own_clock.so');
  const file = path.join(folder, 'ahead');
  const source = path.join(import.meta.dirname, 'own_clock.cpp');
  execFileSync('g++', ['-shared', '-fPIC', '-O1', '-o', library, source]);
  /** Sets by how many milliseconds the clock is ahead. Only whole seconds are allowed. */
  const setAhead = (ms: number) =>
    writeFileSync(file, new Uint8Array(new BigInt64Array([BigInt(ms)]).buffer), { flag: 'r+' });
  writeFileSync(file, new Uint8Array(8));
  return {
    env: { LD_PRELOAD: library, CLOCK_FILE: file },
    setAhead,
    remove: () => rmSync(folder, { recursive: true }),
  };
}
