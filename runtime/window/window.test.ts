/*
 * Checks windows from two sides: through their own methods, and through a testing tool that
 * attaches to the browser and acts like a user who presses keys, turns the wheel or closes pages.
 * The tests share one fixture and its first window, so they depend on their order, and each closes
 * the further windows it opens. Changes that the browser reports later are polled, since they may
 * come after the call that caused them has resolved.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { ConnectionClosedError } from '../browser/connection';
import { type Fixture, startFixture } from '../testing/fixture';
import { attachUser } from '../testing/user';
import type { Bounds } from '../types';

let fixture: Fixture;
let user: Browser | undefined;

beforeAll(async () => {
  fixture = await startFixture({ hasDebuggingPort: true });
  await fixture.openWindow();
});
afterAll(async () => {
  // `user` is only set once a test calls `findPages`, so it may be missing when a few tests run
  // alone.
  await user?.close();
  await fixture.stop();
});

test('each page gets the start data of its own window, and calls reach the right window', async () => {
  const [first] = fixture.runtime.windows;
  const second = await fixture.openWindow({
    page: '/?second',
    // Data that is easily damaged on its way into the HTML: `</script>` would end a script too
    // early, and "é" needs the right encoding. The check below uses `toStrictEqual`, because
    // `toEqual` would not notice if the key `gone` were lost.
    startRecord: () => ({ text: '</script>é', gone: undefined }),
  });
  const readPage = 'return [location.search, page.startRecord]';
  expect(await first.call('run', readPage)).toEqual(['', { greeting: 'hello' }]);
  expect(await second.call('run', readPage)).toStrictEqual([
    '?second',
    { text: '</script>é', gone: undefined },
  ]);
  await second.close();
  expect([...fixture.runtime.windows]).toEqual([first]);
  // A call on a closed window must reject, not wait for an answer that never comes.
  await expect(second.show()).rejects.toBeInstanceOf(ConnectionClosedError);
});

// When the start data cannot be made, `servePages` logs the error and refuses the page. The
// browser then reports an error text for the navigation, which `PageHost` turns into the message
// expected here.
test('closes a window whose page cannot be loaded', async () => {
  // Keeps the expected error out of the test's output.
  const complaints = vi.spyOn(console, 'error').mockImplementation(() => {});
  const startRecord = () => {
    throw new Error('There is no data');
  };
  await expect(fixture.openWindow({ startRecord })).rejects.toThrow('could not be loaded');
  expect(fixture.runtime.windows.size).toBe(1);
  complaints.mockRestore();
});

test('enlarges a window that was made smaller than its minimum size', async () => {
  const bounds = { x: 40, y: 50, width: 600, height: 500 };
  const window = await fixture.openWindow({ bounds, minimumSize: { width: 500, height: 400 } });
  expect(await window.getBounds()).toEqual(bounds);
  await window.setBounds({ width: 300, height: 450 });
  // Only the width of 300 is below its minimum and becomes 500. The height of 450 is above 400 and
  // stays, as does the position.
  await expect.poll(() => window.getBounds()).toEqual({ ...bounds, width: 500, height: 450 });
  await window.destroy();
});

test('leaves a maximised window as it is, and does not enlarge a window beyond the screen', async () => {
  // Larger than the screen, so the minimum can never be reached.
  const minimumSize = { width: 1500, height: 1000 };
  const window = await fixture.openWindow({ bounds: { width: 600, height: 500 }, minimumSize });
  const resizes: Bounds[] = [];
  window.on('resized', bounds => resizes.push(bounds));
  await window.setState('maximized');
  // The maximised width of 1280 is below the minimum of 1500, yet the window must remain
  // maximised.
  await expect.poll(() => resizes.at(-1)?.width).toBe(1280);
  expect(await window.getState()).toBe('maximized');
  await window.setState('normal');
  // Back in its normal state, the window grows only as far as the screen allows, to 1280 by 860
  // and not to 1500 by 1000.
  await expect.poll(() => resizes.at(-1)).toMatchObject({ width: 1280, height: 860 });
  await window.destroy();
});

test('reports when a window loses or gets the focus', async () => {
  const [window] = fixture.runtime.windows;
  await window.show();
  await expect.poll(() => window.isFocused).toBe(true);
  await window.hide();
  // Hiding a window means minimising it.
  expect(await window.getState()).toBe('minimized');
  await expect.poll(() => window.isFocused).toBe(false);
  await window.show();
  await expect.poll(() => window.isFocused).toBe(true);
});

test('hides a window that is in full screen', async () => {
  const [window] = fixture.runtime.windows;
  await window.setState('fullscreen');
  expect(await window.getState()).toBe('fullscreen');
  await window.hide();
  expect(await window.getState()).toBe('minimized');
  await window.show();
  // The window does not return to full screen. The last test also relies on finding the state
  // "normal".
  expect(await window.getState()).toBe('normal');
});

test('after zooming, scripts and styles still measure the same sizes, and a reload keeps the zoom', async () => {
  const [window] = fixture.runtime.windows;
  // The first number shows the zoom. The second compares a width measured by layout with one
  // measured by scripts, and is 1.00 only while both use the same unit.
  const read = async () => {
    const measures = `return [
      devicePixelRatio,
      document.documentElement.getBoundingClientRect().width / innerWidth,
    ]`;
    return ((await window.call('run', measures)) as number[]).map(value => value.toFixed(2));
  };
  await window.zoom.set(1.5);
  await expect.poll(read).toEqual(['1.50', '1.00']);
  await window.reload();
  const [page] = await findPages();
  await page.mouse.move(100, 100);
  await page.keyboard.down('Control');
  await page.mouse.wheel(0, -100);
  await page.keyboard.up('Control');
  // Without Control, the wheel must not zoom. The result of 1.60 is therefore a single step up
  // from 1.5, which also shows that the reload kept the zoom.
  await page.mouse.wheel(0, -100);
  await expect.poll(read).toEqual(['1.60', '1.00']);
  // The later tests use the same window.
  await window.zoom.set(1);
});

test('a window shows its title and colour while the application prepares the data for its page', async () => {
  let giveRecord: (record: unknown) => void = () => {};
  // Stays pending until the test calls `giveRecord`, so the window cannot finish opening before
  // its look has been read.
  const startRecord = new Promise(resolve => {
    giveRecord = resolve;
  });
  const opening = fixture.openWindow({
    title: 'Notes (50% off), "new"',
    backgroundColor: '#102030',
    startRecord: () => startRecord,
  });
  // Reads through the testing tool, because `window` does not exist until `opening` resolves. The
  // first window's page is in the list too, hence `toContainEqual`. The browser writes #102030 as
  // decimal numbers: 16, 32, 48.
  const readLook = async () => {
    const pages = await findPages();
    return Promise.all(
      pages.map(page =>
        page.evaluate(() => [document.title, document.documentElement.style.background]),
      ),
    );
  };
  await expect
    .poll(readLook, { timeout: 10_000 })
    .toContainEqual(['Notes (50% off), "new"', 'rgb(16, 32, 48)']);
  giveRecord({ greeting: 'late' });
  const window = await opening;
  expect(await window.call('run', 'return page.startRecord')).toEqual({ greeting: 'late' });
  await window.destroy();
});

test('a page that was set offline is still offline after a reload', async () => {
  const [window] = fixture.runtime.windows;
  const read = () => window.call('run', 'return navigator.onLine');
  // The listener must be there before the change. It shows that the page gets the event as well as
  // the new value of `onLine`. The reload removes it, so afterwards only `onLine` is checked.
  await window.call('run', `addEventListener('offline', () => { document.title = 'Offline' })`);
  window.setOnline(false);
  expect(await read()).toBe(false);
  expect(await window.call('run', 'return document.title')).toBe('Offline');
  await window.reload();
  expect(await read()).toBe(false);
});

// `canClose` sends `mayClose` to the page and returns what comes back, so the window closes only
// if the page still answers at that moment. `questions` counts how often it was asked.
test('a window stays open and works if `canClose` returns false', async () => {
  let mayClose = false;
  let questions = 0;
  const window = await fixture.openWindow({
    page: '/?refuses',
    canClose: async asked => {
      questions++;
      // The page can still answer calls while it is being closed.
      return (await asked.call('echo', mayClose)) as boolean;
    },
  });
  const closed = new Promise<void>(resolve => window.once('closed', resolve));
  const findPage = async () => (await findPages()).find(found => found.url().includes('refuses'));
  await expect.poll(findPage).toBeTruthy();
  const page = (await findPage())!;
  // Listen for dialogs, or the testing tool would answer the browser's dialog itself.
  page.on('dialog', () => {});
  // With this option the page is asked through `beforeunload`, as when a user closes it, and the
  // call does not wait for the page to close. Hence the polling below.
  await page.close({ runBeforeUnload: true });
  await expect.poll(() => questions).toBe(1);
  expect(await window.call('echo', 'alive')).toBe('alive');

  // Reloading the page doesn't call `canClose`, whether the application, the browser or the page reloads it.
  const waitForLoad = () => new Promise<void>(resolve => window.once('loaded', resolve));
  // Two reloads at the same time must both resolve.
  await Promise.all([window.reload(), window.reload()]);
  await Promise.all([waitForLoad(), page.reload()]);
  // The timeout lets the call return its answer before the page goes away. `waitForLoad` comes
  // first in the list, so that it already listens when the reload starts.
  await Promise.all([waitForLoad(), window.call('run', 'setTimeout(() => location.reload())')]);
  expect(questions).toBe(1);

  // The window refuses to open other sites. After such an attempt, closing it must still call `canClose`.
  const session = await page.context().newCDPSession(page);
  await session.send('Page.enable');
  // Listens before the attempt starts, or the event could be missed. The same event makes
  // `PageHost` reset `isLeaving` after a refused navigation, since no `Page.frameNavigated`
  // follows.
  const stopped = new Promise(resolve => session.once('Page.frameStoppedLoading', resolve));
  await window.call('run', `location.href = 'https://elsewhere.example/'`);
  await stopped;
  await page.close({ runBeforeUnload: true });
  await expect.poll(() => questions).toBe(2);
  // Wait until the page answers again. Before that, the browser ignores further attempts to close it.
  expect(await window.call('echo', 'alive')).toBe('alive');

  mayClose = true;
  await page.close({ runBeforeUnload: true });
  await closed;
});

// The text field cancels F11, so that key must not run its accelerator and is absent from
// `pressed`. The list would be lost if F5 reloaded the page.
test("the browser's own keyboard shortcuts do nothing, and those of the application work", async () => {
  const [window] = fixture.runtime.windows;
  await window.call(
    'run',
    `globalThis.pressed = [];
    for (const keys of ['Ctrl+n', 'Alt+ArrowLeft', 'F11']) {
      page.addAccelerator(keys, () => pressed.push(keys));
    }
    document.body.innerHTML = '<textarea>text</textarea>';
    const field = document.querySelector('textarea');
    field.addEventListener('keydown', event => {
      if (event.key === 'F11') event.preventDefault();
    });
    field.focus();`,
  );
  // Wait until the window of the previous test has closed.
  await expect.poll(async () => (await findPages()).length).toBe(1);
  const [page] = await findPages();
  for (const keys of ['Control+n', 'Control+w', 'F5', 'Alt+ArrowLeft', 'F11', 'Control+u']) {
    await page.keyboard.press(keys);
  }
  // Shortcuts for editing must still work in a text field: selecting everything and deleting it
  // leaves the field empty.
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Delete');
  const result = await window.call('run', `return [pressed, document.activeElement.value]`);
  expect(result).toEqual([['Ctrl+n', 'Alt+ArrowLeft'], '']);
  // No key has opened another page or closed this one, and F11 has not switched to full screen.
  expect(await findPages()).toEqual([page]);
  expect(await window.getState()).toBe('normal');
});

/** Returns the pages for a testing tool that presses keys and closes windows like a user. */
async function findPages(): Promise<Page[]> {
  // Attaches on first use and keeps the connection for later calls.
  user ??= await attachUser(fixture);
  return user.contexts()[0].pages();
}
