/*
 * Tests joining and leaving with real processes, since the network runs in a process of its own.
 * Vite first bundles the network and the join functions into a temporary folder, which also holds
 * the network's data. The test then joins from this process and from a child process, and asks the
 * seed node over HTTP whether the network still runs.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'vite';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { joinNetwork, type Membership } from './join';

// The folder is inside the checkout, so that the built program finds its packages.
const folder = mkdtempSync(fileURLToPath(new URL('../node_modules/.devnet-', import.meta.url)));
const program = path.join(folder, 'program/devnet.mjs');

beforeAll(async () => {
  await build({
    configFile: false,
    logLevel: 'error',
    build: {
      ssr: true,
      outDir: path.dirname(program),
      rollupOptions: {
        input: {
          devnet: fileURLToPath(new URL('index.ts', import.meta.url)),
          join: fileURLToPath(new URL('join.ts', import.meta.url)),
        },
        output: { entryFileNames: '[name].mjs' },
      },
    },
  });
});
afterAll(() => rmSync(folder, { recursive: true }));

test('applications share one network, which ends after its last user has left', async () => {
  const options = { folder, program, lingerSeconds: 0.1 };
  // Neither call finds a running network, so each starts a process. The folder's lock lets one of
  // them survive, and both calls join it.
  const [first, second] = await Promise.all([joinNetwork(options), joinNetwork(options)]);
  expect(second.deployment).toEqual(first.deployment);
  const killed = startUser();
  await once(killed.stdout!, 'data');
  first.leave();
  second.leave();
  // Three times the linger time, so a network that overlooked the remaining user would have ended
  // by now.
  await new Promise(resolve => setTimeout(resolve, 300));
  expect(await isUp(first)).toBe(true);
  killed.kill('SIGKILL');
  await expect.poll(() => isUp(first)).toBe(false);

  const again = await joinNetwork(options);
  expect(again.deployment).toEqual(first.deployment);
  again.leave();
  await expect.poll(() => isUp(again)).toBe(false);
});

function isUp({ deployment }: Membership): Promise<boolean> {
  return fetch(`${deployment.SEED_URLS[0]}deployment`).then(
    () => true,
    () => false,
  );
}

/**
 * A separate process can be killed without calling `leave`. Its interval keeps it alive, because
 * `joinRunningNetwork` unreferences the socket.
 */
function startUser(): ChildProcess {
  const code = `import(${JSON.stringify(path.join(folder, 'program/join.mjs'))})
    .then(({ joinRunningNetwork }) => joinRunningNetwork(${JSON.stringify(folder)}))
    .then(() => { console.log('joined'); setInterval(() => {}, 1000); })`;
  return spawn(process.execPath, ['-e', code], { stdio: ['ignore', 'pipe', 'inherit'] });
}
