/** Real clicks on a page that changes by itself. */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type Gallery, openGallery } from '../testing/open_gallery';

let gallery: Gallery;
beforeAll(async () => {
  gallery = await openGallery();
  await gallery.page.clock.install();
  await gallery.page.clock.pauseAt(Date.now() + 10_000);
});
afterAll(() => gallery.close());

/** Covers the page with a button that counts its clicks. */
const cover = () =>
  gallery.page.evaluate(() => {
    document.querySelector('#cover')?.remove();
    const button = document.createElement('button');
    button.id = 'cover';
    button.style = 'position: fixed; inset: 0; z-index: 99999';
    button.onpointerover = () => {
      button.name = 'noticed';
    };
    button.onclick = () => {
      button.value = String(Number(button.value) + 1);
    };
    document.body.append(button);
  });
const countClicks = async () => Number(await gallery.page.locator('#cover').getAttribute('value'));
/** Lets time pass once the browser has noticed what is under the pointer. */
const pause = async (ms: number) => {
  await gallery.page.locator('#cover[name=noticed]').waitFor();
  await gallery.page.clock.runFor(ms);
};

/** Clicks without moving the pointer before, like a hand that rests on the mouse. */
const click = async (clickCount = 1) => {
  await gallery.page.mouse.down({ clickCount });
  await gallery.page.mouse.up({ clickCount });
};

beforeEach(async () => {
  await gallery.page.mouse.move(200, 200);
  await cover();
  await pause(400);
});

const CASES: Array<[string, number, () => Promise<void>]> = [
  ['a click on what has just appeared', 0, () => cover().then(() => click())],
  [
    'the same 0.1 s later',
    0,
    () =>
      cover()
        .then(() => pause(100))
        .then(() => click()),
  ],
  [
    'the same with a trembling hand',
    0,
    async () => {
      await cover();
      for (const x of [201, 202, 201]) await gallery.page.mouse.move(x, 201);
      await click();
    },
  ],
  [
    'the second half of a double click, however late the page has changed',
    0,
    async () => {
      await click();
      await cover();
      await pause(400);
      await click(2);
    },
  ],
  [
    'the same if the hand moves a little in between',
    0,
    async () => {
      await click();
      await cover();
      await gallery.page.mouse.move(201, 201);
      await click(2);
    },
  ],
  [
    'a double click on what has just appeared',
    0,
    async () => {
      await cover();
      await pause(200);
      await click();
      await pause(110);
      await click(2);
    },
  ],
  [
    'the same when the user tries again',
    1,
    async () => {
      await cover();
      await pause(100);
      await click();
      await pause(410);
      await click(2);
    },
  ],
  [
    'a click after the user has seen it',
    1,
    () =>
      cover()
        .then(() => pause(400))
        .then(() => click()),
  ],
  [
    'a click by a program, which moves the pointer although it is already there',
    1,
    async () => {
      await cover();
      await gallery.page.mouse.move(200, 200);
      await click();
    },
  ],
  [
    'a click after moving to it',
    1,
    async () => {
      await cover();
      await gallery.page.mouse.move(400, 300);
      await click();
    },
  ],
  ['a click by a program', 1, () => cover().then(() => gallery.page.locator('#cover').click())],
  [
    'three quick clicks on a button that stays',
    3,
    async () => {
      for (const count of [1, 2, 3]) await click(count);
    },
  ],
];
test.each(CASES)('%s counts %i times', async (_name, times, act) => {
  await act();
  expect(await countClicks()).toBe(times);
});

test('if the row of a chat has just moved away, a double click on its old place opens only this chat', async () => {
  const row = gallery.page.locator('#row');
  await gallery.page.locator('#cover').evaluate((element: HTMLButtonElement) => {
    element.id = 'row';
    element.ariaCurrent = 'false';
    element.onmousedown = () => {
      element.value = 'opened';
    };
  });
  await cover();
  await click();
  await pause(450);
  await click(2);
  expect(await row.getAttribute('value')).toBe('opened');
  expect(await countClicks()).toBe(0);
  await row.evaluate(element => element.remove());
});
