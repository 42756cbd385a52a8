/*
 * Leaves the socket of a killed process in a folder, then lets five claims from this process race
 * for that folder and checks that a single one wins. Once the winner releases it, the folder must
 * be free to claim again, and empty after the second release.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { claimSingleInstance } from './single_instance';

const root = mkdtempSync(path.join(tmpdir(), 'instance-'));
// A folder whose path is too long for a socket.
const folder = path.join(root, 'x'.repeat(120));
mkdirSync(folder);
afterAll(() => rmSync(root, { recursive: true }));

test('if several processes start at once after a crash, only one may use the data folder', async () => {
  // The relative name keeps the socket's path short despite the long folder. SIGKILL gives the
  // process no chance to remove its socket.
  const killed = spawn(
    process.execPath,
    ['-e', `require('net').createServer().listen('instance', () => console.log('ready'))`],
    { cwd: folder },
  );
  await once(killed.stdout, 'data');
  killed.kill('SIGKILL');
  await once(killed, 'exit');

  let secondStarts = 0;
  const claim = () => claimSingleInstance({ folder, onSecondStart: () => secondStarts++ });
  const claims = await Promise.all(Array.from({ length: 5 }, claim));
  const owners = claims.filter(owner => owner !== null);
  expect(owners).toHaveLength(1);
  expect(secondStarts).toBeGreaterThanOrEqual(4);

  await owners[0].release();
  const next = await claim();
  expect(next).not.toBeNull();
  await next?.release();
  expect(readdirSync(folder)).toEqual([]);
});
