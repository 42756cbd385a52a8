/** Real key presses on a page whose focused element disappears. */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type Gallery, openGallery } from '../testing/open_gallery';

let gallery: Gallery;
beforeAll(async () => {
  gallery = await openGallery();
});
afterAll(() => gallery.close());

/** Fills the page with a field, which has the focus, and a button. Enter in the field counts as a line. */
beforeEach(() =>
  gallery.page.evaluate(() => {
    document.body.innerHTML =
      '<input id="first"><input id="second"><button id="counter">0</button>';
    const [first, second] = document.querySelectorAll('input');
    const button = document.querySelector<HTMLButtonElement>('#counter')!;
    button.onclick = () => {
      button.textContent = String(Number(button.textContent) + 1);
    };
    second.onkeydown = ({ key }) => {
      if (key === 'Enter') second.value += '/';
    };
    first.focus();
  }),
);

const type = (text: string) => gallery.page.keyboard.type(text, { delay: 30 });
const press = (key: string) => gallery.page.keyboard.press(key);
/** Removes the focused element, as when a dialog closes, and focuses another one. */
const replaceFocusedBy = (selector: string) =>
  gallery.page.evaluate(selector => {
    document.activeElement!.remove();
    document.querySelector<HTMLElement>(selector)!.focus();
  }, selector);
const pause = () => gallery.page.waitForTimeout(1100);
const readField = () => gallery.page.locator('#second').inputValue();
const countPresses = async () => Number(await gallery.page.locator('#counter').textContent());

test('ignores the rest of a text if its field disappears, until the user pauses or clicks', async () => {
  await type('My PIN');
  await replaceFocusedBy('#second');
  await type(' is 4711');
  await press('Enter');
  expect(await readField()).toBe('');
  await pause();
  await type('Hello');
  expect(await readField()).toBe('Hello');
});

test.each([
  ['the second half of a double press', 0, ['Enter', 'Enter']],
  ['a key just after the focus has moved by itself', 400, ['Enter', 'Space']],
])('%s does not press the button that has just got the focus', async (_, wait, keys) => {
  await press(keys[0]);
  await gallery.page.waitForTimeout(wait);
  await replaceFocusedBy('#counter');
  await press(keys[1]);
  expect(await countPresses()).toBe(0);
  await pause();
  await press(keys[1]);
  expect(await countPresses()).toBe(1);
});

test('the second half of a double press does nothing in a field that has just got the focus', async () => {
  await press('Enter');
  await gallery.page.locator('#second').focus();
  await press('Enter');
  expect(await readField()).toBe('');
  await pause();
  await press('Enter');
  expect(await readField()).toBe('/');
});

test('the second half of a double press does not press what the first one has opened, but a search result', async () => {
  const { page } = gallery;
  await page.evaluate(() => {
    const [search, opener] = ['input', 'button'].map(name => document.createElement(name));
    for (const element of [search, opener]) {
      element.onkeydown = event => {
        event.preventDefault();
        document.querySelector<HTMLElement>('#counter')!.focus();
      };
    }
    document.body.prepend(search, opener);
    opener.focus();
  });
  await press('Enter');
  await press('Enter');
  expect(await countPresses()).toBe(0);
  await pause();
  await page.locator('input').first().click();
  await press('Enter');
  await press('Enter');
  expect(await countPresses()).toBe(1);
});

test('quick typing, Tab and Enter have their usual effect', async () => {
  await press('Tab');
  for (const line of ['one', 'two', 'three']) {
    await type(line);
    await press('Enter');
  }
  expect(await readField()).toBe('one/two/three/');
  await press('Tab');
  await press('Enter');
  expect(await countPresses()).toBe(1);
});
