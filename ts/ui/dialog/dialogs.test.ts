/** Dialogs, menus and notices in a real window, for people who only have a keyboard. */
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
  // the desktop's dialog, with somebody who always says the same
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
/** By Tab alone, which must come round to it. */
const goTo = async (name: string) => {
  for (let step = 0; step < 12; step += 1) {
    await press('Tab');
    const text = await gallery.page.evaluate(() => document.activeElement?.textContent);
    if (text === name) return;
  }
  throw new Error(`Tab does not reach "${name}"`);
};

test('Escape closes one thing at a time: the menu, then each dialog from the top', async () => {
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

test('a menu in a dialog is used by keys, and gives the focus back without pressing anything', async () => {
  await goTo('Menu');
  await press('Enter', 'ArrowDown', 'Enter');
  const field = getDialog('userProfileModal').getByLabel('Name');
  await expect.poll(() => field.inputValue()).toBe('Copied');
  expect(await gallery.page.getByRole('menu').count()).toBe(0);
  expect(await gallery.page.evaluate(() => document.activeElement?.textContent)).toBe('Menu');

  // over the disabled entry into the one with entries of its own
  await press('Enter', 'Tab', 'Tab', 'Tab', 'ArrowRight', 'Enter');
  await expect.poll(() => field.inputValue()).toBe('First of more');
  expect(await readOpenDialogs()).toEqual(['userProfileModal']);
});

test('a press on the backdrop closes a dialog, one that only ends there does not', async () => {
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

test('a double click that opens a dialog presses nothing in it', async () => {
  await gallery.page.getByText('Next', { exact: true }).dblclick();
  expect(await readOpenDialogs()).toEqual(['userProfileModal', 'nickNameModal']);
  await press('Escape', 'Escape');
  await gallery.page.getByText('Open a dialog').dblclick();
  expect(await readOpenDialogs()).toEqual(['userProfileModal']);
});

test('while a call rings, keys reach it over the dialogs, which stay', async () => {
  await goTo('Ring');
  await press('Enter', 'Escape');
  await goTo('Accept');
  await press('Enter');
  expect(await readOpenDialogs()).toEqual(['userProfileModal']);
  await press('Escape');
  expect(await readOpenDialogs()).toEqual([]);
});

test('a QR code grows over the window, and is saved where the user says', async () => {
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
  // a quiet corner, then the frame of the first square, two modules further in
  const { data, info } = await sharp(savedFile)
    .greyscale()
    .raw()
    .toBuffer({ resolveWithObject: true });
  expect([data[5 * info.width + 5], data[80 * info.width + 80]]).toEqual([0, 255]);

  await press('Escape');
  expect((await code.boundingBox())?.width).toBe(90);
  expect(await readOpenDialogs()).toEqual(['userProfileModal']);
});

test('notices show names as they were typed, and one takes the place of the last, unless that leaves', async () => {
  const { page } = gallery;
  const tell = async () => {
    await page.getByText('Menu', { exact: true }).click();
    await page.getByText('Tell').click();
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

test('five notices are shown at once, and the others after them, however often they come', async () => {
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
