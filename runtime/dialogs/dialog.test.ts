/*
 * Answers dialogs the way a user would and checks what the caller receives. Two tests drive the
 * page of a running window through Playwright, using the keyboard and buttons found by their
 * visible names. The other opens a plain window without a parent and clicks by running script in
 * it.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openPlainWindow } from '../browser/plain_browser';
import { type Fixture, type FixtureWindow, startFixture } from '../testing/fixture';
import { attachUser } from '../testing/user';
import { drawMessageBox } from './dialog_look';
import { askInWindow } from './dialog_surface';
import { showMessageBox } from './message_box';
import { chooseFile } from './own_file_dialog';

let fixture: Fixture;
let window: FixtureWindow;
let user: Browser;
let page: Page;

beforeAll(async () => {
  fixture = await startFixture({ hasDebuggingPort: true });
  window = await fixture.openWindow();
  user = await attachUser(fixture);
  [page] = user.contexts()[0].pages();
});
afterAll(async () => {
  await user.close();
  await fixture.stop();
});

test.each([
  ['Enter', 1],
  ['Escape', 2],
])('%s answers a message box with button %i', async (key, answer) => {
  // The text is found only if the markup was escaped. As real HTML it would be an image without
  // text.
  const message = '<img src=x onerror="document.title = 1">';
  const buttons = ['Erase', 'Keep', 'Later'];
  const answered = showMessageBox({ message, buttons, defaultId: 1, cancelId: 2 }, window);
  await page.getByRole('alertdialog').getByText(message).waitFor();
  await page.keyboard.press(key);
  expect(await answered).toBe(answer);
});

test('shows a message box even if the application has no window', async () => {
  const ownWindow = await openPlainWindow({});
  const box = drawMessageBox({ message: '</script>?', buttons: ['No', 'Yes'] });
  const answered = askInWindow(ownWindow, 'Question', box);
  // The button may not exist yet, so a click can do nothing. It then yields undefined, which
  // doesn't match, and the poll clicks again until the answer wins the race.
  const click = () => ownWindow.run(`document.querySelector('button[value="1"]')?.click()`);
  await expect
    .poll(async () => Promise.race([answered, click()]), { timeout: 10_000 })
    .toMatchObject({ button: '1' });
  await ownWindow.end();
});

test('shows its own file dialog if the desktop has none', async () => {
  const folder = await mkdtemp(path.join(tmpdir(), 'files-'));
  await mkdir(path.join(folder, 'old "logs"'));
  const existing = path.join(folder, 'old "logs"', 'log.txt');
  await writeFile(existing, '');
  const click = (name: string) => page.getByRole('button', { name, exact: true }).click();

  const question = { title: 'Save', defaultPath: path.join(folder, 'log.txt') };
  const saved = chooseFile(question, html => window.showDialog(html));
  // The slash comes from the dialog's styles, whose generated content counts towards a button's
  // accessible name.
  await click('old "logs"/');
  // In this subfolder log.txt exists already, so saving needs a further answer. After Cancel the
  // user can still type another name.
  await click('Save');
  await click('Cancel');
  await page.getByRole('textbox').fill('new.txt');
  await page.keyboard.press('Enter');
  expect(await saved).toBe(path.join(path.dirname(existing), 'new.txt'));
  await rm(folder, { recursive: true });
});
