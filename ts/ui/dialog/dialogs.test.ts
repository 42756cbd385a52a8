/** Dialogs, menus and notices in a real window, for people who only have a keyboard. */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type Gallery, openGallery } from '../testing/open_gallery';

let gallery: Gallery;

beforeAll(async () => {
  gallery = await openGallery();
});
afterAll(() => gallery.close());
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

test('while a call rings, keys reach it over the dialogs, which stay', async () => {
  await goTo('Ring');
  await press('Enter', 'Escape');
  await goTo('Accept');
  await press('Enter');
  expect(await readOpenDialogs()).toEqual(['userProfileModal']);
  await press('Escape');
  expect(await readOpenDialogs()).toEqual([]);
});

test('notices show names as they were typed, and a second one replaces the first', async () => {
  const { page } = gallery;
  for (const _ of [1, 2]) {
    await page.getByText('Menu', { exact: true }).click();
    await page.getByText('Tell').click();
  }
  const notices = page.locator('.vessa-toast');
  expect(await notices.allInnerTexts()).toEqual(['Missed call from <Ada> & Bo']);
});
