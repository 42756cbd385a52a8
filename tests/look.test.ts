/** Tests the theme of the window, and some widgets that need real clicks and key presses. */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Gallery, openGallery } from '../ts/ui/testing/open_gallery';
import { startColourfulDesktop } from './colourful_desktop';

/**
 * All tests share this desktop and this gallery page, and the first two depend on their order. The
 * first leaves the theme "ocean-dark" and the recorder of frames behind, and the second compares
 * the last dark frame with the first light one. The others each show their own section and look
 * only at its widgets.
 */
let desktop: Awaited<ReturnType<typeof startColourfulDesktop>>;
let gallery: Gallery;

beforeAll(async () => {
  desktop = await startColourfulDesktop();
  gallery = await openGallery();
}, 60_000);
afterAll(async () => {
  // If the start failed halfway, one or both of these are still undefined.
  await gallery?.close();
  await desktop?.stop();
});

declare global {
  interface Window {
    /**
     * Describes the colours of the frames since the page's start. Frames with the same colours as the one
     * before are left out.
     */
    seen: string[];
  }
}

/**
 * Playwright sends the source text of this function to the page, so it can't use anything from
 * this module. It runs before the scripts of the page itself, and each load starts a new list.
 */
function watchFrames(): void {
  window.seen = [];
  const look = () => {
    // The next frame is requested first, so an error further down would not end the recording.
    requestAnimationFrame(look);
    // The first frames can come before the body exists. The root element stands in for it then,
    // and a missing heading counts as empty text.
    const { background, colorScheme } = getComputedStyle(document.body ?? document.documentElement);
    const root = getComputedStyle(document.documentElement);
    const told = document.querySelector('h2')?.textContent ?? '';
    const colours = ['--text-primary-color', '--primary-color', '--zl-bg', '--zl-wallpaper-color'];
    const values = colours.map(name => root.getPropertyValue(name));
    // The computed background begins with the colour. Cutting at the first bracket turns "rgb(26,
    // 28, 40) none …" into "rgb(26, 28, 40", which is why the expected texts below lack the
    // closing bracket.
    const frame = [background.split(')')[0], colorScheme, ...values, told].join(' | ');
    if (window.seen.at(-1) !== frame) window.seen.push(frame);
  };
  requestAnimationFrame(look);
}

const readLastFrame = (page: Page) => page.evaluate(() => window.seen.at(-1));

test('starts light and blue, and shows a chosen dark theme from the first frame of the next start', async () => {
  const { page } = gallery;
  const readItem = (id: string) => page.evaluate(id => window.getSettingValue(id), id);
  expect(await readItem('settingsTheme')).toBe('classic-light');
  expect(await readItem('primary-color-setting')).toBe('blue');
  await page.evaluate(() => window.gallery.switchThemeTo({ theme: 'ocean-dark' }));

  // An init script affects only documents that are loaded later, so it has to be added before the
  // reload.
  await page.addInitScript(watchFrames);
  // The wait for "load" begins before the reload is requested, so the event can't be missed.
  await Promise.all([page.waitForEvent('load'), page.evaluate(() => location.reload())]);
  await page.waitForFunction(() => window.gallery);
  expect(await readItem('settingsTheme')).toBe('ocean-dark');
  // Black frames match the pattern below as well. Waiting for the real background first makes sure
  // that the list reaches as far as the finished theme.
  await expect.poll(() => readLastFrame(page)).toContain('rgb(26, 28, 40');
  const frames = await page.evaluate(() => window.seen);
  // The window is black until the theme is known.
  for (const frame of frames) expect(frame).toMatch(/^rgb\((0, 0, 0|26, 28, 40) \| dark/);
});

test('changes the whole window in one frame when the desktop switches to light colours', async () => {
  const { page } = gallery;
  await gallery.show({ section: 'colours' });
  await page.evaluate(() => window.setSettingValue('hasFollowSystemThemeEnabled', true));
  desktop.setDark(false);
  // The heading of this section names the theme and is the last part of each recorded frame.
  // Colours that changed before the heading would add a frame with light values and "ocean-dark,
  // blue", which matches neither pattern below.
  await expect.poll(() => readLastFrame(page)).toContain('ocean-light, blue');
  // If the window had shown an intermediate state, it would be the first of these two frames.
  expect(await page.evaluate(() => window.seen.slice(-2))).toEqual([
    expect.stringMatching(/dark.*#0A84FF.*#000000.*ocean-dark, blue$/),
    expect.stringMatching(/light.*#007AFF.*#f2f2f7.*ocean-light, blue$/),
  ]);
  expect(await page.evaluate(() => window.getSettingValue('settingsTheme'))).toBe('ocean-light');
});

test('a key press triggers an icon button once', async () => {
  const { page } = gallery;
  await gallery.show({ section: 'icon_buttons' });
  await page.getByLabel('drawing').press('Enter');
  for (const key of ['Tab', 'Enter']) await page.keyboard.press(key);
  // One Enter on "drawing" and one on the element after it make two.
  await page.getByText('Pressed 2 times').waitFor();
  // Space adds one. Of the two actions on "by pointer", Enter and a click, only one may count, so
  // the total is 4 and not 5.
  await page.getByLabel('drawing').press(' ');
  await page.getByLabel('by pointer').press('Enter');
  await page.getByLabel('by pointer').click();
  await page.getByText('Pressed 4 times').waitFor();
});

test('a click anywhere on the row of a member selects it, except on "Resend"', async () => {
  const { page } = gallery;
  await gallery.show({ section: 'member_rows' });
  const person = page.getByRole('button', { name: 'Chidi' }).first();
  // The parent element, which holds both the name and "Resend".
  const row = person.locator('..');
  await row.getByRole('button', { name: 'Resend' }).click();
  expect(await person.getAttribute('aria-pressed')).toBe('false');
  const { width, height } = (await row.boundingBox())!;
  // The position is measured from the top left corner of the row. In a row of 300 by 40 pixels,
  // this clicks at 298, 38, close to the bottom right corner and away from the name.
  await row.click({ position: { x: width - 2, y: height - 2 } });
  expect(await person.getAttribute('aria-pressed')).toBe('true');
});

test('a menu closes when one of its entries is chosen', async () => {
  const { page } = gallery;
  await gallery.show({ section: 'menu' });
  await page.getByText('Copy').click();
  await page.getByText('Copy').waitFor({ state: 'detached' });
});
