/** Dialogs, menus and toasts in a real window, mostly used by keyboard. */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import sharp from 'sharp';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type Gallery, openGallery } from '../testing/open_gallery';

let gallery: Gallery;
let folder: string;
let savedFile: string;

beforeAll(async () => {
  folder = await mkdtemp(path.join(tmpdir(), 'zelto-dialogs-'));
  savedFile = path.join(folder, 'saved');
  // Replaces the desktop's file dialog: always returns the same path.
  await writeFile(path.join(folder, 'zenity'), `#!/bin/sh\necho ${savedFile}`, { mode: 0o755 });
  process.env.PATH = `${folder}:${process.env.PATH}`;
  gallery = await openGallery();
});
afterAll(async () => {
  await gallery.close();
  await rm(folder, { recursive: true });
});
beforeEach(() => gallery.show({ section: 'dialogs' }));

const press = async (...keys: string[]) => {
  for (const key of keys) await gallery.page.keyboard.press(key);
};
const getDialog = (slot: string) => gallery.page.locator(`[data-modal-id="${slot}"]`);
const readOpenDialogs = () =>
  gallery.page
    .locator('[data-modal-id]')
    .evaluateAll(panels => panels.map(panel => panel.getAttribute('data-modal-id')));
/** Presses Tab until the element with this text has the focus. */
const goTo = async (name: string) => {
  for (let step = 0; step < 12; step += 1) {
    await press('Tab');
    const text = await gallery.page.evaluate(() => document.activeElement?.textContent);
    if (text === name) return;
  }
  throw new Error(`Tab does not reach "${name}"`);
};

test('Escape closes the open menu first, then one dialog after another from the top', async () => {
  await goTo('Next');
  await press('Enter');
  await goTo('Next');
  await press('Enter');
  expect(await readOpenDialogs()).toEqual(['userProfileModal', 'nickNameModal', 'confirmModal']);

  await goTo('Menu');
  await press('Enter');
  const menu = gallery.page.getByRole('menu');
  await menu.waitFor();
  await press('Escape');
  await menu.waitFor({ state: 'detached' });
  expect(await readOpenDialogs()).toHaveLength(3);
  await press('Escape');
  expect(await readOpenDialogs()).toEqual(['userProfileModal', 'nickNameModal']);
  await press('Escape', 'Escape');
  expect(await readOpenDialogs()).toEqual([]);
});

test('a menu in a dialog works with the keyboard, and returns the focus to its button when it closes', async () => {
  await goTo('Menu');
  await press('Enter', 'ArrowDown', 'Enter');
  const field = getDialog('userProfileModal').getByLabel('Name');
  await expect.poll(() => field.inputValue()).toBe('Copied');
  await gallery.page.locator('.contexify').first().waitFor({ state: 'detached' });
  expect(await gallery.page.evaluate(() => document.activeElement?.textContent)).toBe('Menu');

  // Otherwise the next Enter would be the second half of a double press, which is ignored.
  await gallery.page.waitForTimeout(600);
  // Skips the disabled entry and opens the submenu.
  await press('Enter', 'Tab', 'Tab', 'Tab', 'ArrowRight', 'Enter');
  await expect.poll(() => field.inputValue()).toBe('First of more');
  expect(await readOpenDialogs()).toEqual(['userProfileModal']);
});

test('a menu that opens at the moment another one closes still gets all key presses', async () => {
  await goTo('Menu');
  await press('Enter');
  await gallery.page.evaluate(() => {
    const escapeKey = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true });
    document.activeElement?.dispatchEvent(escapeKey);
    (document.activeElement as HTMLElement).click();
  });
  await press('Tab', 'Enter');
  const field = getDialog('userProfileModal').getByLabel('Name');
  await expect.poll(() => field.inputValue()).toBe('Copied');
  await gallery.page.locator('.contexify').first().waitFor({ state: 'detached' });
});

test('a menu that opens right after an entry was chosen stays open', async () => {
  await goTo('Menu');
  await press('Enter', 'ArrowDown', 'Enter');
  await gallery.page.getByRole('button', { name: 'Menu' }).click();
  const menu = gallery.page.getByRole('menu').first();
  await menu.evaluate(element => {
    const animations = element.getAnimations({ subtree: true });
    return Promise.allSettled(animations.map(({ finished }) => finished));
  });
  await press('ArrowDown');
  await gallery.page.getByRole('menuitem').and(gallery.page.locator(':focus')).waitFor();
});

test('a menu that fades out no longer takes the focus', async () => {
  await goTo('Menu');
  await press('Enter', 'Escape', 'ArrowDown');
  expect(await gallery.page.evaluate(() => document.activeElement?.textContent)).toBe('Menu');
});

test('a click outside a dialog closes it, but not if the mouse button was pressed inside', async () => {
  const { mouse } = gallery.page;
  const { x, y } = (await getDialog('userProfileModal').boundingBox())!;
  await mouse.move(x + 10, y + 10);
  await mouse.down();
  await mouse.move(x - 20, y);
  await mouse.up();
  await gallery.page.getByText('Menu', { exact: true }).click();
  await gallery.page.getByText('Tell').click();
  expect(await readOpenDialogs()).toEqual(['userProfileModal']);
  await mouse.click(x - 20, y);
  expect(await readOpenDialogs()).toEqual([]);
});

test('a double click that opens a dialog does not press a button in it', async () => {
  await gallery.page.getByText('Next', { exact: true }).dblclick();
  expect(await readOpenDialogs()).toEqual(['userProfileModal', 'nickNameModal']);
  await press('Escape', 'Escape');
  await gallery.page.getByText('Open a dialog').dblclick();
  expect(await readOpenDialogs()).toEqual(['userProfileModal']);
});

test('while a call rings, key presses go to it and do not close open dialogs', async () => {
  await goTo('Ring');
  await press('Enter', 'Escape');
  await goTo('Accept');
  await press('Enter');
  expect(await readOpenDialogs()).toEqual(['userProfileModal']);
  await press('Escape');
  expect(await readOpenDialogs()).toEqual([]);
});

test('a QR code can be enlarged to the whole window, and is saved to the chosen file', async () => {
  const code = gallery.page.getByRole('button', { name: 'QR code' });
  await code.focus();
  await press('Enter');
  await code.click({ button: 'right' });
  await press('ArrowDown', 'Enter');
  const format = { format: 'png', width: 1000, height: 1000 };
  await expect
    .poll(() =>
      sharp(savedFile)
        .metadata()
        .catch(() => null),
    )
    .toMatchObject(format);
  // Check a white pixel in the margin of the saved QR code, and a black one in the frame of its first square.
  const { data, info } = await sharp(savedFile)
    .greyscale()
    .raw()
    .toBuffer({ resolveWithObject: true });
  expect([data[5 * info.width + 5], data[80 * info.width + 80]]).toEqual([0, 255]);

  await press('Escape');
  expect((await code.boundingBox())?.width).toBe(90);
  expect(await readOpenDialogs()).toEqual(['userProfileModal']);
});

test('shows a repeated notice only once while it is open, and shows names in it as plain text, not as HTML', async () => {
  const { page } = gallery;
  const tell = async () => {
    await page.getByText('Menu', { exact: true }).click();
    await page.getByText('Tell').click();
    await page.locator('.contexify').first().waitFor({ state: 'detached' });
  };
  await tell();
  await tell();
  const notices = page.locator('.vessa-toast');
  await expect.poll(() => notices.allInnerTexts()).toEqual([expect.stringContaining('<Ada> & Bo')]);

  const added = await page.evaluateHandle(() => {
    const added: Node[] = [];
    new MutationObserver(changes => {
      for (const { addedNodes } of changes) added.push(...addedNodes);
    }).observe(document.querySelector('.Toastify')!, { childList: true, subtree: true });
    return added;
  });
  await notices.click();
  await tell();
  await expect.poll(() => added.evaluate(nodes => nodes.length)).toBe(1);
});

test('shows at most five notices at once, the others as soon as there is room, and none twice', async () => {
  const { page } = gallery;
  await press('Escape');
  const tellSeven = page.getByText('Seven notices');
  await tellSeven.dblclick();
  const notices = page.locator('.vessa-toast', { hasText: 'Notice' });
  await page.getByText('Notice 5').waitFor();
  expect(await notices.count()).toBe(5);
  for (const number of [5, 6, 7]) await page.getByText(`Notice ${number}`).click();
  await page.getByText('Notice 7').waitFor({ state: 'detached' });
  await tellSeven.click();
  await page.getByText('Notice 5').waitFor();
});
