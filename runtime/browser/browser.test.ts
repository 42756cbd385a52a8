/*
 * Checks what an application learns when its browser is missing, fails, hangs or ends at a bad
 * moment. The fake browsers are small Node.js scripts that answer over the pipes 3 and 4; other
 * tests send signals to the processes of a running browser or close its windows as a user would.
 * Tests put their runtime into the shared `fixture`, which `afterEach` stops. Where an event is
 * awaited, its listener is attached before the event is provoked, as it could otherwise pass
 * unheard.
 */
import { existsSync } from 'node:fs';
import { chmod, mkdir, mkdtemp, readdir, readlink, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test } from 'vitest';
import {
  closeAsUser,
  type Fixture,
  type FixtureWindow,
  findBrowserProcess,
  killPages,
  startFixture,
} from '../testing/fixture';
import { BrowserError } from './browser_error';
import { ConnectionClosedError } from './connection';

/** How long a page or browser may take to answer. On a busy machine, even one that doesn't hang needs seconds. */
const HUNG_AFTER_MS = 3000;

let folder: string;
/**
 * Kept outside the tests so that `afterEach` can stop it even if an expectation fails halfway.
 */
let fixture: Fixture | undefined;

beforeAll(async () => {
  folder = await mkdtemp(path.join(tmpdir(), 'runtime-browsers-'));
});
afterEach(() => fixture?.stop());
afterAll(() => rm(folder, { recursive: true }));

test('explains how to install a browser if none is installed', async () => {
  const missing = startFixture({ browserPath: path.join(folder, 'nothing') });
  await expect(missing).rejects.toMatchObject({ code: 'BROWSER_MISSING' });
  const { PATH, CHROMIUM_PATH } = process.env;
  process.env.CHROMIUM_PATH = path.join(folder, 'set by hand');
  await expect(startFixture()).rejects.toThrow('set by hand');
  Object.assign(process.env, { PATH, CHROMIUM_PATH });
  // Assigning undefined to `process.env` stores the text "undefined", so a variable that was not
  // set has to be deleted.
  if (CHROMIUM_PATH === undefined) delete process.env.CHROMIUM_PATH;
});

// Each row has a name, which is also the program's file name, the program's code and the expected
// error. The fakes read commands from descriptor 3 and write answers that end in a zero byte to 4.
// `id: 1` answers the first command, the question for the version. 139 is just below the oldest
// version accepted, 140, while 156 passes.
test.each([
  [
    'is too old',
    `const { Socket } = require('node:net');
    new Socket({ fd: 3 }).once('data', () => new Socket({ fd: 4 }).write(
      JSON.stringify({ id: 1, result: { product: 'Chrome/139.0.1' } }) + '\\0'));`,
    { code: 'BROWSER_TOO_OLD', message: expect.stringContaining('Chrome/139.0.1') },
  ],
  [
    'does not start',
    `console.error('No screen'); process.exit(1)`,
    { code: 'BROWSER_FAILED', message: expect.stringContaining('No screen') },
  ],
  [
    // The browser reports such a page without its address.
    'has a first page that crashes at once',
    `const { Socket } = require('node:net');
    const output = new Socket({ fd: 4 });
    const send = message => output.write(JSON.stringify(message) + '\\0');
    const targetInfo = { type: 'page', targetId: 'a page', url: '' };
    new Socket({ fd: 3 }).on('data', data => {
      if (String(data).includes('getVersion')) send({ id: 1, result: { product: 'Chrome/156.0.1' } });
      if (String(data).includes('setAutoAttach'))
        send({ method: 'Target.attachedToTarget', params: { sessionId: 'a session', targetInfo } });
      if (String(data).includes('closeTarget')) process.exit();
    });`,
    { code: 'BROWSER_FAILED', message: expect.stringContaining('crashed') },
  ],
])('reports a browser that %s', async (name, code, error) => {
  const browserPath = path.join(folder, name);
  await writeFile(browserPath, `#!${process.execPath}\n${code}`);
  await chmod(browserPath, 0o755);
  // This succeeds even with a broken browser, which is started only with the first window, so the
  // error comes from `openWindow`.
  fixture = await startFixture({ browserPath });
  await expect(fixture.openWindow()).rejects.toMatchObject(error);
});

// The fake answers with an accepted version and exits with code 0 once that is written, without
// any complaint. What remains for the caller is the closed connection.
test('does not report an error if the user closes the first window before it is ready', async () => {
  const browserPath = path.join(folder, 'closed at once');
  const code = `const { Socket } = require('node:net');
    const output = new Socket({ fd: 4 });
    new Socket({ fd: 3 }).once('data', () => output.end(
      JSON.stringify({ id: 1, result: { product: 'Chrome/156.0.1' } }) + '\\0', () => process.exit()));`;
  await writeFile(browserPath, `#!${process.execPath}\n${code}`, { mode: 0o755 });
  fixture = await startFixture({ browserPath });
  await expect(fixture.openWindow()).rejects.toThrow(ConnectionClosedError);
});

// A stopped process still exists and keeps its pipes open, so only the lack of answers for
// `hungAfterMs` gives it away. A killed one is noticed by its end.
test.each([
  ['ended', 'SIGKILL', {}],
  ['hung', 'SIGSTOP', { hungAfterMs: HUNG_AFTER_MS }],
] as const)(
  'reports a browser that %s, and can start another',
  async (failure, signal, options) => {
    fixture = await startFixture(options);
    const { runtime, profileFolder } = fixture;
    const window = await fixture.openWindow();
    const closed = new Promise<void>(resolve => window.once('closed', resolve));
    const gone = new Promise(resolve => runtime.once('browserGone', resolve));
    // The link leads to a socket in another folder. It must be read now, because the link itself
    // is gone after the cleanup checked below.
    const socket = await readlink(path.join(profileFolder, 'SingletonSocket'));
    process.kill(await findBrowserProcess(profileFolder), signal);
    expect(await gone).toBe(failure);
    await closed;
    expect((await readdir(profileFolder)).filter(file => file.startsWith('Singleton'))).toEqual([]);
    expect(existsSync(path.dirname(socket))).toBe(false);
    const next = await fixture.openWindow();
    expect(await next.call('echo', 'again')).toBe('again');
  },
);

test('opens a window even if the browser of a killed application still runs and hangs', async () => {
  const last = await startFixture();
  // `afterEach` knows only `fixture`, so this one needs its own cleanup.
  onTestFinished(() => last.stop());
  await last.openWindow();
  const { profileFolder } = last;
  process.kill(await findBrowserProcess(profileFolder), 'SIGSTOP');
  // With the same profile, the new browser meets what the stopped one left there, and that one
  // can't take over the window.
  fixture = await startFixture({ profileFolder });
  expect(await (await fixture.openWindow()).call('echo', 'next')).toBe('next');
});

test('opens a window even if the browser ends at the same moment', async () => {
  fixture = await startFixture();
  const { runtime, profileFolder } = fixture;
  await mkdir(profileFolder);
  // Simulates the lock file that stays after a crash of the computer. Its process id may now belong to
  // another program.
  await symlink(`machine-${process.pid}`, path.join(profileFolder, 'SingletonLock'));
  const failures: string[] = [];
  runtime.on('browserGone', failure => failures.push(failure));

  // The browser may be ending with its only window while the next one is requested. Such an end is
  // no failure, so `failures` has to stay empty.
  await (await fixture.openWindow()).destroy();
  const second = await fixture.openWindow();
  expect(await second.call('echo', 'second')).toBe('second');
  expect(failures).toEqual([]);

  // Looked up beforehand, so that nothing is awaited between the request for the window and the
  // signal.
  const browser = await findBrowserProcess(profileFolder);
  const opening = fixture.openWindow();
  process.kill(browser, 'SIGKILL');
  expect(await (await opening).call('echo', 'third')).toBe('third');
  expect(failures).toEqual(['ended']);
});

/**
 * Resolves with the reason. Call it before provoking the failure, because a past event is not
 * repeated.
 */
const waitForFailure = (window: FixtureWindow) =>
  new Promise(resolve => window.once('pageGone', resolve));

test('reports a page that hangs, and can load it again, even if the user has tried to close it', async () => {
  fixture = await startFixture({ hungAfterMs: HUNG_AFTER_MS });
  const window = await fixture.openWindow({ canClose: () => true });
  const closed = new Promise<void>(resolve => window.once('closed', resolve));

  // Hangs in the browser's own XPath code rather than in a script's loop: four nested searches
  // over more than 500 elements can take 500^4, or some 62 billion, steps.
  const endlessSearch = `document.body.append(...Array.from({ length: 500 }, () => new Image()));
    document.evaluate('count(//*[count(//*[count(//*[count(//*) > 0]) > 0]) > 0])', document);`;
  for (const code of ['for (;;);', endlessSearch]) {
    const hung = waitForFailure(window);
    // Not awaited, as the page won't answer. The empty handler keeps a rejection from counting as
    // unhandled.
    window.call('run', code).catch(() => {});
    // The browser asks the page, which doesn't answer.
    closeAsUser(window);
    expect(await hung).toBe('hung');
    // Both loads have to finish, though the second overtakes the first and decides the address.
    await Promise.all([window.load('/?first'), window.load('/?second')]);
    expect(await window.call('run', 'return location.search')).toBe('?second');
  }
  closeAsUser(window);
  await closed;
});

test('reports a window whose page crashes while the browser is loading it', async () => {
  // Set only after `startFixture` returns, which is early enough: `answerPage` needs it when the
  // window below loads its page.
  let profileFolder = '';
  fixture = await startFixture({
    answerPage: async () => {
      await killPages(profileFolder);
      return undefined;
    },
  });
  ({ profileFolder } = fixture);
  await expect(fixture.openWindow()).rejects.toMatchObject({ code: 'BROWSER_FAILED' });
});

test('reports no failure if the user closes a window while the browser is loading its page', async () => {
  fixture = await startFixture({
    answerPage: () => {
      for (const window of fixture!.runtime.windows) closeAsUser(window);
      // Never settles, so that the page is still loading when the window closes.
      return new Promise(() => {});
    },
  });
  await expect(fixture.openWindow()).rejects.not.toBeInstanceOf(BrowserError);
});

test('does not wait forever for a window whose page crashes while it is opening', async () => {
  fixture = await startFixture();
  const { profileFolder } = fixture;
  await fixture.openWindow();
  // The page could crash too late to show the fault, so try it several times.
  for (let count = 0; count < 5; count++) {
    let isOpening = true;
    const stop = () => {
      isOpening = false;
    };
    // Success and failure both end the loop; only an opening that never settles keeps it running.
    fixture.openWindow().then(stop, stop);
    while (isOpening) await killPages(profileFolder);
  }
  // A window that never appears is reported after 30 s.
}, 120_000);

test('reports a page that crashes, and can load it again', async () => {
  fixture = await startFixture();
  const window = await fixture.openWindow();
  const crashed = waitForFailure(window);
  // Attached before the crash, so that the rejection has a handler when it comes. Awaiting it here
  // would block, as the code in the page never returns.
  const openCall = expect(window.call('run', 'await new Promise(() => {})')).rejects.toThrow();
  await killPages(fixture.profileFolder);
  expect(await crashed).toBe('crashed');
  await openCall;
  await window.reload();
  expect(await window.call('echo', 'again')).toBe('again');
});
