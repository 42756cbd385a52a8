/*
 * Runs the real application as a process of its own and drives its windows through the browser's
 * debugging interface, from the first start through passwords, crashes, the tray and restarts. The
 * tests share the variable `application` and a single home folder: a test takes over what the
 * previous one left, ends it and starts a new process on the same data. So the order matters, and
 * a test that sets a password there removes it or clears the device before it finishes. The crash
 * test is the exception, because it works in a temporary home.
 */
import { once } from 'node:events';
import {
  mkdir,
  mkdtemp,
  readdir,
  readFile,
  realpath,
  rename,
  rm,
  stat,
  writeFile,
} from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Locator } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { findBrowser } from '../runtime/browser/find_browser';
import { findBrowserProcess, killPages } from '../runtime/testing/fixture';
import { attachUser } from '../runtime/testing/user';
import { getAppRootPath } from '../ts/node/settings/app_root_path';
import {
  type Application,
  closeRestarted,
  connectToBrowser,
  findFirstPage,
  runProgram,
  startApplication,
} from './application';
import { startTray } from './tray';

// Allow more time, because deriving a key from a password is slow on purpose, and much slower on a busy
// machine.
vi.setConfig({ testTimeout: 120_000, hookTimeout: 60_000 });

/**
 * Holds the process started last. A restart passes `application.home` of the old object, which is
 * read before the assignment replaces it, so the new process finds the same data.
 */
let application: Application;

beforeAll(async () => {
  // Start the application with an output that cannot be written, as on a full disk or in a closed terminal.
  application = await startApplication({ output: '/dev/full' });
  // Reaching this text shows that an unwritable output doesn't stop the start. The first test then
  // checks that no such write error got into the log.
  await (await application.findPage('background')).getByText('Create Account').waitFor();
});
// The variable is still undefined if the start in `beforeAll` has failed, hence the `?.`.
afterAll(() => application?.stop());

/**
 * Repeats `read` until the matcher holds, for at most 20 s. It suits states that change in another
 * process without an event to wait for. The result must be awaited, or the check has no effect.
 */
const eventually = <Value>(read: () => Value) => expect.poll(read, { timeout: 20_000 });

/**
 * Presses Enter in the field of the password window like a person who first reads why the last attempt has failed.
 * Right after the field has come back, Enter is ignored, because it may be the second half of a double press.
 */
async function pressEnterAfterReading(field: Locator) {
  // The field is absent while a password is being checked, so the pause may only begin once it has
  // come back.
  await field.waitFor();
  await field.page().waitForTimeout(1000);
  await field.press('Enter');
}

/**
 * The mode makes the script executable, but Node applies it only when it creates the file. An
 * existing file would keep its old mode.
 */
const writeProgram = (file: string, script: string) =>
  writeFile(file, `#!/bin/sh\n${script}\n`, { mode: 0o755 });

/**
 * Returns the path of a browser that needs another second to end after it has crashed or its last window has
 * closed, as on a busy computer.
 */
async function writeSlowBrowser(folder: string): Promise<string> {
  // The shell stays alive as the parent of the real browser, so that it can delay the end that the
  // application sees.
  const program = path.join(folder, 'slow_browser');
  // `$FLAG` has no quotes, so an empty flag disappears instead of becoming an empty argument.
  // After the browser has inherited the descriptors 2, 3 and 4, the shell closes its own copies.
  // Otherwise they would stay open during the extra second, and the other side would not notice
  // that the browser has gone.
  const start = `'${findBrowser()}' $FLAG "$@" &\nexec 3>&- 4<&- 2>&-`;
  // The exit code is saved before `sleep` overwrites `$?`. A browser killed by SIGKILL, for
  // example, gives 128 + 9 = 137, and the application still receives this value a second later.
  await writeProgram(program, `${start}\nwait $!; code=$?; sleep 1; exit $code`);
  return program;
}

/**
 * Looks up `application` at each call, so after a restart it reads the folder of the new process.
 * It throws if the file is missing or isn't valid JSON.
 */
const readConfig = async (name = 'config.json') =>
  JSON.parse(await readFile(path.join(application.userDataPath, name), 'utf8'));

// Has to stay the first test, because it describes a folder that no earlier start with a password
// has changed.
test('creates the database key and opens the main window at the first start', async () => {
  const page = await application.findPage('background');
  await page.getByText('Create Account').waitFor();
  expect(await page.title()).toBe('Zelto App - development - test-integration');
  // `toEqual` also fails on additional fields, so at this point the file holds nothing but the
  // key: 64 hexadecimal digits, which are 32 bytes.
  expect(await readConfig()).toEqual({ key: expect.stringMatching(/^[0-9a-f]{64}$/) });
  const { mode } = await stat(path.join(application.userDataPath, 'config.json'));
  // The mask removes the file type from the mode. For a regular file, 0o100600 becomes 0o600: only
  // the owner may read and write the key.
  expect(mode & 0o777).toBe(0o600);
  const log = await readFile(path.join(application.userDataPath, 'logs/main.log'), 'utf8');
  expect(log).toContain('app ready');
  // ENOSPC is the error that each write to `/dev/full` causes.
  expect(log).not.toContain('ENOSPC');
});

test('registers its process in the folder of its build, because builds without a running process are deleted', async () => {
  // Links are resolved before `dirname` goes up one level. The other way round, the result would
  // be the folder `dist` itself and not the folder of the build that it points to.
  const build = path.dirname(await realpath(path.join(getAppRootPath(), 'dist/node')));
  expect(await readdir(path.join(build, 'users'))).toContain(String(application.process.pid));
});

test('asks for the password at each start until the user removes it, even if config.json is gone', async () => {
  const page = await application.findPage('background');
  // The new password comes first and the current one second. `null` stands for no password.
  expect(await page.evaluate(() => window.setPassword('my password', null))).toMatchObject({
    error: null,
  });
  // Close the window as the user does.
  await page.close({ runBeforeUnload: true });
  // With `runBeforeUnload`, `close` doesn't wait for the window to go. The exit of the process is
  // the proof, and code 0 shows that it ended in the regular way.
  expect(await application.exited).toBe(0);
  // Without this file, the application has no stored hint that a password exists, and has to find
  // out from the data itself.
  await rm(path.join(application.userDataPath, 'config.json'));

  application = await startApplication({ home: application.home });
  const login = await application.findPage('password');
  await login.getByText('If you have set a password, it still opens your data.').waitFor();
  const field = login.getByPlaceholder('Enter password');
  await field.fill('wrong');
  await field.press('Enter');
  await login.getByText('Incorrect password').waitFor();
  await login.evaluate(() => navigator.clipboard.writeText('my password'));
  // The wrong password must go first, because pasting would otherwise insert the text next to it.
  await field.fill('');
  await field.click({ button: 'right' });
  await login.getByRole('menuitem', { name: 'Paste' }).click();
  // The menu item pastes after the click has returned, so the value is polled.
  await expect.poll(() => field.inputValue()).toBe('my password');
  // Starts to listen before Enter is pressed, since the window may close before the next line
  // runs.
  const closed = login.waitForEvent('close');
  await field.press('Enter');
  await closed;
  const again = await application.findPage('background');
  await again.getByText('Create Account').waitFor();

  // Passes the two values as an argument, because the function runs in the page and can't see
  // variables of the test.
  const change = (next: string | null, old: string | null) =>
    again.evaluate(([a, b]) => window.setPassword(a, b), [next, old]);
  // A wrong current password must leave the protection in place. The next call shows this, as it
  // still needs the right one.
  expect(await change(null, 'wrong')).toMatchObject({
    error: 'Your current password is incorrect.',
  });
  expect(await change(null, 'my password')).toEqual({ hash: null, error: null });
  await application.end();
  // The file was deleted above, so this also checks that it has been written again, now with the
  // note that no password is needed.
  expect(await readConfig()).toEqual({ key: expect.any(String), dbHasPassword: false });

  // Only a further start can show that the password is really gone: the main window opens without
  // a password window before it.
  application = await startApplication({ home: application.home });
  await (await application.findPage('background')).getByText('Create Account').waitFor();
});

test('opens the main window after the right password, even if the browser fails at the first attempt or the user closes the password window early', async () => {
  const program = path.join(application.home, 'browser');
  // `exec` replaces the shell by the browser, so the process that the application has started is
  // the browser itself. Calling it through this file lets the test remove the program without
  // touching the real one.
  await writeProgram(program, `exec '${findBrowser()}' "$@"`);
  const page = await application.findPage('background');
  await page.evaluate(() => window.setPassword('my password', null));
  await application.end();

  application = await startApplication({
    home: application.home,
    env: { CHROMIUM_PATH: program },
  });
  const login = await application.findPage('password');
  const field = login.getByPlaceholder('Enter password');
  await field.fill('my password');
  // Simulates an update of the browser, during which its program is missing.
  await rename(program, `${program}.old`);
  // The password is right, so what fails here is opening the main window. The password window must
  // survive this and offer another attempt.
  await field.press('Enter');
  await login.getByText('The browser did not open a window').waitFor();
  await rename(`${program}.old`, program);
  // Listens before Enter is pressed. The main window appears as another page in the browser
  // context of the password window.
  const opened = login.context().waitForEvent('page');
  await pressEnterAfterReading(field);
  await opened;
  // By now the main window exists, so closing the password window must not count as quitting.
  await login.close();
  const again = await application.findPage('background');
  await again.getByText('Create Account').waitFor();
  // The next tests start with the same data and expect no password.
  await again.evaluate(() => window.setPassword(null, 'my password'));
});

test('loads a crashed page again, and shows an error if the browser crashes or if no window can open', async () => {
  // The crashes happen in a separate home, so that they can't damage the data of the shared
  // application.
  const home = await mkdtemp(path.join(tmpdir(), 'zelto-crash-'));
  // Also runs when the test fails. The retries help if an ending process still writes to the
  // folder while it is being deleted.
  onTestFinished(() => rm(home, { recursive: true, maxRetries: 3 }));
  // This script replaces zenity, which would show the error, and saves the text.
  const shown = path.join(home, 'shown');
  // The script stores its arguments in a file, which makes the text of the dialog readable for the
  // test. It is found instead of the real program because `home` comes first in `PATH`.
  await writeProgram(path.join(home, 'zenity'), `echo "$@" > '${shown}'`);
  const CHROMIUM_PATH = await writeSlowBrowser(home);
  const env = { PATH: `${home}:${process.env.PATH}`, CHROMIUM_PATH };

  const start = (FLAG = '') => startApplication({ home, env: { ...env, FLAG } });
  // Waits for the exit first, so the message has been written by then. Afterwards it deletes the
  // file, or the next check could pass with the text of an earlier crash.
  const expectError = async ({ exited }: Application, text: string) => {
    expect(await exited).toBe(1);
    expect(await readFile(shown, 'utf8')).toContain(text);
    await rm(shown);
  };
  const crash = async (crashing: Application) => {
    const profile = path.join(crashing.userDataPath, 'browser');
    // SIGKILL gives the browser no chance to close its windows or to report anything. The process
    // is found by its profile folder, so other browsers on the machine are not hit.
    process.kill(await findBrowserProcess(profile), 'SIGKILL');
    await expectError(crashing, 'lost its window');
  };
  const opening = await start();
  await opening.findPage('background');
  await crash(opening);

  // With this flag, the browser can't start the processes of pages.
  const failing = await start('--renderer-cmd-prefix=false');
  // Here the browser itself runs, but no page can appear, which must lead to a different message
  // than a lost window.
  await expectError(failing, 'The window did not open');

  const open = await start();
  const page = await open.findPage('background');
  await page.getByText('Create Account').waitFor();
  // With a password set, the next start stops at the password window, so reloading and crashing
  // are also checked there.
  await page.evaluate(() => window.setPassword('my password', null));
  await open.end();
  const locked = await start();
  await (await locked.findPage('password')).getByPlaceholder('Enter password').waitFor();
  const profileFolder = path.join(locked.userDataPath, 'browser');
  // Ends the processes of the pages only. The browser keeps running and can show the page again.
  await killPages(profileFolder);
  // The testing tool ignores pages that have crashed. So connect again until it finds the reloaded page.
  const isLoadedAgain = async () => {
    const user = await attachUser({ profileFolder });
    // There may be no usable page yet. Then `again` is undefined, the result isn't `true`, and the
    // poll goes on.
    const [again] = user.contexts()[0].pages();
    const isLoaded = await again?.getByPlaceholder('Enter password').isVisible();
    // Gives up this connection before the next attempt makes a new one. The browser has to survive
    // it, since `crash` looks for its process afterwards.
    await user.close();
    return isLoaded;
  };
  await eventually(isLoadedAgain).toBe(true);
  await crash(locked);
});

test('saves all pending settings before the application ends', async () => {
  const page = await application.findPage('background');
  const count = 1000;
  await page.evaluate(count => {
    // The calls are not awaited, so up to 1000 values of 1000 characters, about 1 MB, can still be
    // under way when the application is told to end.
    for (let i = 0; i < count; i++) void window.setSettingValue(`test-${i}`, 'x'.repeat(1000));
  }, count);
  expect(await application.end()).toBe(0);

  application = await startApplication({ home: application.home });
  const again = await application.findPage('background');
  await again.getByText('Create Account').waitFor();
  const saved = await again.evaluate(
    count => Array.from({ length: count }, (_, i) => window.getSettingValue(`test-${i}`)),
    count,
  );
  // `filter` drops the values that were lost, so the length is 1000 only if each setting has been
  // saved.
  expect(saved.filter(Boolean)).toHaveLength(count);
});

test('closing the window only hides it in the tray, and starting the application again shows it', async () => {
  await application.end();
  // The tray has to exist before the application starts, so the process left by the previous test
  // can't be used.
  const tray = await startTray();
  application = await startApplication({ home: application.home });
  const page = await application.findPage('background');
  const session = await page.context().newCDPSession(page);
  const readState = async () => {
    // The window is looked up at each call, and its state comes from the browser. So the checks
    // don't depend on what the application believes.
    const { windowId } = await session.send('Browser.getWindowForTarget');
    return (await session.send('Browser.getWindowBounds', { windowId })).bounds.windowState;
  };
  await page.evaluate(() => window.setStartInTray(true));
  // The same action ends the application in the password test. With the tray and this setting, it
  // only minimises the window.
  await page.close({ runBeforeUnload: true });
  await eventually(readState).toBe('minimized');
  await eventually(tray.readMenu).toEqual(['Show', 'Quit Zelto App']);

  // The second process hands over to the running one and ends by itself: exit code 0 and no
  // signal.
  expect(await once(runProgram(application.home, {}), 'exit')).toEqual([0, null]);
  await eventually(readState).toBe('normal');
  await eventually(tray.readMenu).toEqual(['Hide', 'Quit Zelto App']);
  await tray.click();
  await eventually(readState).toBe('minimized');
  await application.end();
  await tray.stop();
});

test('starts again if the user opens the application while it is closing', async () => {
  await application.end();
  application = await startApplication({ home: application.home });
  const page = await application.findPage('background');
  // While the page is still opening, the application would close it without calling `shutdown`.
  await page.getByText('Create Account').waitFor();
  // The page needs a while to close, until the test calls `finish`.
  await page.evaluate(() => {
    // Replaces the page's handler by one whose promise stays open. Its `resolve` function becomes
    // `window.finish`, so the test decides how long closing takes.
    window.Events = {
      shutdown: () => new Promise(finish => Object.assign(window, { finish })),
    };
  });
  application.process.kill('SIGTERM');
  // `finish` exists only after `shutdown` has been called, so from here on the application is
  // certainly closing.
  await page.waitForFunction(() => 'finish' in window);
  expect(await once(runProgram(application.home, {}), 'exit')).toEqual([0, null]);
  // Has to wait for the restart before `finish` is called, because the new window may follow at
  // once.
  const restarted = application.waitForRestart();
  // The page may close before it answers, which rejects this call. That is expected, so the error
  // is dropped.
  page.evaluate('finish()').catch(() => {});
  expect(await application.exited).toBe(0);
  const newPage = await restarted;
  await newPage.getByText('Create Account').waitFor();
  await closeRestarted(application, newPage);
});

test('starts again if the user opens the application right after closing the password window', async () => {
  await application.end();
  // The slow browser keeps the old process busy after its window has closed, which gives the
  // second start time to meet it.
  const program = await writeSlowBrowser(application.home);
  application = await startApplication({ home: application.home });
  const page = await application.findPage('background');
  await page.evaluate(() => window.setPassword('my password', null));
  await application.end();

  application = await startApplication({
    home: application.home,
    env: { CHROMIUM_PATH: program },
  });
  const login = await application.findPage('password');
  await login.getByPlaceholder('Enter password').waitFor();
  const restarted = application.waitForRestart();
  await login.close();
  // On a busy machine, the first application may have ended before this one looks for it.
  runProgram(application.home, {});
  // Whichever process opens it, the result must be a new password window, because the password is
  // still set.
  const newPage = await restarted;
  const opened = newPage.context().waitForEvent('page');
  await newPage.getByPlaceholder('Enter password').fill('my password');
  await newPage.keyboard.press('Enter');
  const mainPage = await opened;
  await mainPage.getByText('Create Account').waitFor();
  await mainPage.evaluate(() => window.setPassword(null, 'my password'));
  await closeRestarted(application, mainPage);
});

test('keeps running if the user minimises the window while it opens', async () => {
  await application.end();
  const geometry = JSON.stringify({ window: { maximized: true } });
  // Written while no application runs, so that an ending process can't overwrite it.
  await writeFile(path.join(application.userDataPath, 'ephemeral.json'), geometry);
  const logFile = path.join(application.userDataPath, 'logs/main.log');
  // Remembers where the log ends, so that messages of earlier starts don't count below.
  const { size } = await stat(logFile);
  application = await startApplication({ home: application.home });
  // Don't call `findPage`, which waits until the page has loaded.
  const user = await connectToBrowser(path.join(application.userDataPath, 'browser'));
  await findFirstPage(user);
  const browser = await user.newBrowserCDPSession();
  const minimize = async () => {
    const { targetInfos } = await browser.send('Target.getTargets');
    // `findFirstPage` has already waited for a page, so there is one to find.
    const { targetId } = targetInfos.find(({ type }) => type === 'page')!;
    const { windowId } = await browser.send('Browser.getWindowForTarget', { targetId });
    const bounds = { windowState: 'minimized' } as const;
    await browser.send('Browser.setWindowBounds', { windowId, bounds });
  };
  // Each round minimises the window again before it looks at the log. With 5 ms between rounds,
  // this hits many moments of the start and not just one.
  const isOpen = async () => {
    await minimize();
    const log = await readFile(logFile, 'utf8');
    return log.slice(size).includes('camera and microphone are');
  };
  await expect.poll(isOpen, { timeout: 20_000, interval: 5 }).toBe(true);
});

test('offers to clear the device after wrong passwords, and asks for confirmation only once', async () => {
  await application.end();
  application = await startApplication({ home: application.home });
  const page = await application.findPage('background');
  await page.evaluate(() => window.setPassword('forgotten', null));
  const { key } = await readConfig();
  await application.end();
  // Stands for stored files. Clearing the device must delete this folder too.
  const photos = path.join(application.userDataPath, 'zelto-status');
  await mkdir(photos);

  application = await startApplication({ home: application.home });
  const login = await application.findPage('password');
  const field = login.getByPlaceholder('Enter password');
  const clear = login.getByRole('button', { name: 'Clear Device' });
  // Nothing is typed, so each Enter submits an empty password. After the third failure the button
  // to clear the device is there, and pressing it asks the question.
  const failThrice = async () => {
    for (let tries = 0; tries < 3; tries++) await pressEnterAfterReading(field);
    await clear.press('Enter');
    // The second half of a double press must not answer the question.
    await login.keyboard.press('Enter');
  };
  await failThrice();
  await login.getByText('Incorrect password').waitFor();
  await expect(login.evaluate(() => window.confirm('Sure?'))).rejects.toThrow('dialog of ours');
  await login.getByRole('button', { name: 'Cancel' }).click();
  await field.waitFor();
  // Cancelling also takes the offer away. It takes three more failures to bring it back.
  expect(await clear.count()).toBe(0);
  await failThrice();
  const restarted = application.waitForRestart();
  // The question is open again, and its confirming button has the same name as the one that opened
  // it. This click confirms, and the application restarts without another question.
  await clear.click();
  const newPage = await restarted;
  await newPage.getByText('Create Account').waitFor();
  // A different key shows that a new database was created, not that the old one was opened without
  // its password.
  expect((await readConfig()).key).not.toBe(key);
  await expect(stat(photos)).rejects.toThrow('no such file');

  await closeRestarted(application, newPage);
});
