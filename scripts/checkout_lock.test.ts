import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect, onTestFinished, test } from 'vitest';

const MODULE = path.resolve('scripts/checkout_lock.mjs');

function makeFolder() {
  const folder = mkdtempSync(path.join(tmpdir(), 'zelto-lock-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const start = (code: string) => {
    const script = `import { lockCheckout } from ${JSON.stringify(MODULE)}; ${code}`;
    return spawn(process.execPath, ['--input-type=module', '-e', script], { cwd: folder });
  };
  return { folder, start };
}

test('waits until the process with the lock has ended, even if it is killed', async () => {
  const { start } = makeFolder();
  const first = start(`lockCheckout(); console.log('locked'); setInterval(() => {}, 1000);`);
  expect(String(await once(first.stdout, 'data'))).toBe('locked\n');
  const second = start(`lockCheckout()(); lockCheckout(); console.log('locked');`);
  expect(String(await once(second.stdout, 'data'))).toContain(`process ${first.pid} `);
  first.kill('SIGKILL');
  expect(String(await once(second.stdout, 'data'))).toBe('locked\n');
  expect(await once(second, 'exit')).toEqual([0, null]);
});

test('ignores a lock file that was left by a power cut', async () => {
  const { folder, start } = makeFolder();
  const lock = path.join(folder, 'dist/.lock');
  mkdirSync(path.dirname(lock));
  for (const content of ['', String(process.pid)]) {
    writeFileSync(lock, content);
    utimesSync(lock, 1, 1);
    expect(await once(start('lockCheckout()'), 'exit')).toEqual([0, null]);
  }
});
