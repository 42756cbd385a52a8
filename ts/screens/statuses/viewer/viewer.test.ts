/*
 * Drives the status viewer in one shared page, with clicks, keys and file inputs on one side and
 * waits for visible text on the other. The tests put rows straight into `window.statuses` inside
 * the page and then check how the open viewer reacts. Since the page and its rows carry over from
 * test to test, the tests run in order, and each ends back on the start page with its own open
 * status closed or deleted. A test that leaves the viewer open would hide the buttons that the
 * next one presses.
 */
import path from 'node:path';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { beforeAll, expect, test } from 'vitest';
import { shareInbox } from '../../../../tests/shared_inbox';
import type {} from '../testing/statuses_page';

/**
 * The inbox is requested while the module loads, but `page` is read from it only in `beforeAll`,
 * before the first test runs.
 */
const inbox = shareInbox({ module: path.join(import.meta.dirname, '../testing/statuses_page.ts') });
let page: Page;

beforeAll(async () => {
  page = inbox.page;
  await inbox.openSection('Status');
});

/**
 * Playwright matches the name as a case-insensitive part of the label, so `Bisi` also finds a
 * button whose label has more words. More than one match is an error.
 */
const press = (name: string) => page.getByRole('button', { name }).click();
/**
 * Matches a part of the text too, and fails by timeout if it never becomes visible.
 */
const expectShown = (text: string) => page.getByRole('main').getByText(text).waitFor();

/** Inserts text statuses one minute apart. Each is long enough to play for most of a minute. */
const insert = (author: string, mine: boolean, ...texts: string[]) =>
  page.evaluate(
    given => {
      // The callback runs in the browser and can't see variables of the test, so everything it
      // needs comes in through `given`.
      for (const [index, text] of given.texts.entries()) {
        // The first text is 10 minutes old, the second 9 and the third 8, so the order of the
        // texts is also their order in time. From the twelfth text on, the times lie in the
        // future.
        const ts = Date.now() - (10 - index) * 60_000;
        const long = `${text}${'.'.repeat(600)}`;
        const content = { kind: 'text', text: { text: long, textStyle: 1 } } as const;
        const { author, mine } = given;
        // Our own statuses count as viewed from the start, those of friends don't.
        window.statuses.insert({ author, ts, ...content, viewed: mine, mine });
      }
    },
    { author, mine, texts },
  );

test('keeps showing a status when earlier ones are added or removed, and ignores keys while a dialog is open', async () => {
  const bisi = await inbox.addFriend('Bisi');
  await insert(bisi, false, 'one', 'two', 'three');
  // Reads how many milliseconds the progress animation has played. Without an animation the result
  // is NaN, which fails every comparison, so a poll simply tries again.
  const readProgress = () =>
    page.evaluate(async () => {
      const animation = document.querySelector('main i')?.getAnimations()[0];
      // A pause takes effect in the next frame.
      await animation?.ready;
      return Number(animation?.currentTime);
    });
  await press('Bisi');
  await expectShown('one');
  await page.keyboard.press('ArrowRight');
  await expectShown('two');
  // Lets some time pass first, so that a status that starts again from zero can be told from one
  // that kept its place.
  await expect.poll(readProgress).toBeGreaterThan(100);
  // The space key pauses the status, which makes the progress a fixed number to compare with
  // later.
  await page.keyboard.press(' ');
  const progress = await readProgress();

  await page.evaluate(author => {
    // Removes `one` and adds two copies that are 15 and 20 minutes old. Both come before `two`,
    // which thereby moves from index 1 to index 2, so a viewer that remembered only an index would
    // now show another status.
    const [oldest] = window.statuses.all();
    window.statuses.delete(author, oldest.ts);
    for (const minutes of [15, 20]) {
      window.statuses.insert({ ...oldest, ts: Date.now() - minutes * 60_000 });
    }
  }, bisi);
  await page.evaluate(() => {
    const options = { title: { token: 'save' }, description: { token: 'save' } } as const;
    window.inbox.openDialog({ name: 'localizedPopupDialog', options });
  });
  // Waits until the dialog has the focus, because keys pressed earlier would go to the viewer.
  await page.locator('[role=dialog] :focus').waitFor();
  // Neither key may reach the viewer: the arrow would move on to `three`, and Escape is meant to
  // close just the dialog.
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await expectShown('two');
  // Exact equality shows that the status neither restarted nor played on while the dialog was
  // open.
  expect(await readProgress()).toBe(progress);

  await page.keyboard.press('ArrowRight');
  await expectShown('three');
  await page.keyboard.press('ArrowRight');
  await expectShown('Share status updates');
});

test('pauses while the window has no focus, and does not mark the status as viewed', async () => {
  const ngozi = await inbox.addFriend('Ngozi');
  // So many statuses make the segments of the progress bar very narrow, which the width check at
  // the end relies on.
  await insert(ngozi, false, ...Array.from({ length: 150 }, (_, index) => `update ${index + 1}`));
  // Changes both what `document.hasFocus()` returns and fires the matching event, so that code
  // which asks and code which listens get the same answer. The replacement outlives this test, so
  // it has to end with the value true.
  const setFocus = (hasFocus: boolean) =>
    page.evaluate(value => {
      document.hasFocus = () => value;
      window.dispatchEvent(new Event(value ? 'focus' : 'blur'));
    }, hasFocus);
  const isViewed = () =>
    page.evaluate(id => window.statuses.all().find(row => row.author === id)?.viewed, ngozi);
  const isPlaying = () =>
    page.evaluate(() => document.querySelector('main i')?.getAnimations()[0].playState);

  await setFocus(false);
  await press('Ngozi');
  // The dot belongs to the padding after each text. Without it, `update 1` would also match
  // `update 10` and `update 100`.
  await expectShown('update 1.');
  expect([await isViewed(), await isPlaying()]).toEqual([false, 'paused']);
  await setFocus(true);
  await expect.poll(isPlaying).toBe('running');
  await expect.poll(isViewed).toBe(true);
  // The filter also matches outer spans around the `i`. In document order the innermost of nested
  // spans comes last.
  const segment = await page
    .locator('main span', { has: page.locator('i') })
    .last()
    .boundingBox();
  expect(segment?.width).toBeGreaterThan(0.5);
  await press('Close');
});

test('after we delete a status, shows the next one, or the previous one if there is no next one', async () => {
  await insert(await inbox.readId(), true, 'one', 'two', 'three');
  await press('My status');
  await expectShown('one');
  // The second click of the double click must not delete `two`, which has taken the place of `one`
  // by then.
  await page.getByRole('button', { name: 'Delete status' }).dblclick();
  await expectShown('two');
  await page.keyboard.press('ArrowRight');
  await expectShown('three');
  // Without a key up in between, the second and third press count as repeats of a held key. Only
  // `three` may go; as it has no next status, the previous one appears.
  for (let count = 0; count < 3; count++) await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  await expectShown('two');
  await press('Delete status');
  await expectShown('Share status updates');
});

test('keeps showing our status when it gets a new time after the upload of its photo', async () => {
  await insert(await inbox.readId(), true, 'one', 'two');
  await press('My status');
  await expectShown('one');
  await page.evaluate(() => {
    // The row is found by its old time and gets the present one, so `one` now comes after `two`.
    // That is why deleting it below leads back to `two`.
    const first = window.statuses.all().find(({ mine }) => mine)!;
    window.statuses.changeTime(first.ts, Date.now(), '');
  });
  await page.getByRole('main').getByText('Just now').waitFor();
  await expectShown('one');
  await press('Delete status');
  await expectShown('two');
  await press('Delete status');
  await expectShown('Share status updates');
});

test('opens our status that could not be sent, and sends it again or deletes it', async () => {
  await inbox.addFriend('Amina');
  await insert(await inbox.readId(), true, 'seen by all');
  const photo = sharp({ create: { width: 20, height: 10, channels: 3, background: 'teal' } });
  const buffer = await photo.png().toBuffer();
  const file = { name: 'sea.png', mimeType: 'image/png', buffer };
  await page.locator('input[type=file]').setInputFiles(file);
  await page.getByPlaceholder('Add a caption…').fill('The sea');
  await page.keyboard.press('Enter');
  // Waits until the photo has its row, since the next step looks for it as our newest status.
  await page.getByRole('button', { name: 'My status Sending' }).waitFor();
  await page.evaluate(() => {
    const last = window.statuses.all().findLast(({ mine }) => mine);
    window.statuses.setState(last!.ts, 'failed');
  });
  // Opens at the failed photo, although `seen by all` is older and would come first.
  await press('My status Failed to send');
  await expectShown('Failed to send');
  await press('Resend');
  await expectShown('Sending');
  await page.getByRole('img', { name: 'The sea' }).waitFor();
  await press('Delete status');
  await expectShown('seen by all');
  await press('Delete status');
  await expectShown('Share status updates');
});

test('lets the user choose another photo if the first one cannot be read', async () => {
  const picker = page.locator('input[type=file]');
  const share = page.getByRole('button', { name: 'Share' });
  const file = { name: 'sea.png', mimeType: 'image/png' };
  // The name and type claim a PNG, so only reading the bytes can reveal that it is no picture.
  await picker.setInputFiles({ ...file, buffer: Buffer.from('no picture') });
  await expectShown("This picture can't be read. Choose another one.");
  expect(await share.isDisabled()).toBe(true);
  const photo = sharp({ create: { width: 20, height: 10, channels: 3, background: 'teal' } });
  await picker.setInputFiles({ ...file, buffer: await photo.png().toBuffer() });
  await expectShown('Your contacts see it for 24 hours');
  expect(await share.isEnabled()).toBe(true);
  await press('Close');
});

test('a double click opens the file picker only once, and a key that is held down posts a photo, but does not open the picker again', async () => {
  let pickers = 0;
  // Counts from here on, so the files that earlier tests put straight into the input don't matter.
  page.on('filechooser', () => pickers++);
  const photo = sharp({ create: { width: 20, height: 10, channels: 3, background: 'teal' } });
  const buffer = await photo.png().toBuffer();
  const button = page.getByRole('button', { name: 'Photo status' });
  // Starts to wait before the click, or the event could pass unnoticed.
  const [picker] = await Promise.all([page.waitForEvent('filechooser'), button.dblclick()]);
  await picker.setFiles({ name: 'sea.png', mimeType: 'image/png', buffer });
  await page.getByPlaceholder('Add a caption…').waitFor();
  // The key stays down after it has posted the photo. Its repeats then arrive on the start page,
  // where they must not press the photo button.
  await page.keyboard.down('Enter');
  await expectShown('Share status updates');
  for (let count = 0; count < 3; count++) await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  await press('My status');
  await press('Delete status');
  await expectShown('Share status updates');
  expect(pickers).toBe(1);
});

test('when another section or status opens, stops playing a status, but keeps the draft of a new one', async () => {
  await insert(await inbox.addFriend('Chidi'), false, 'hello');
  await press('Chidi');
  await expectShown('hello');
  await inbox.openSection('Chat');
  await inbox.openSection('Status');
  await expectShown('Share status updates');
  await press('Text status');
  const field = page.getByPlaceholder('Type a status');
  // These are 14 + 700 = 714 characters. The field keeps 700 of them, hence the 686 exclamation
  // marks expected below.
  await field.fill(`half a thought${'!'.repeat(700)}`);
  await inbox.openSection('Chat');
  await inbox.openSection('Status');
  // An open status covers the draft, too.
  await press('Chidi');
  await expectShown('hello');
  // Escape closes the status on top and leaves the draft, whereas Close below discards it.
  await page.keyboard.press('Escape');
  expect(await field.inputValue()).toBe(`half a thought${'!'.repeat(686)}`);
  await press('Close');
  await press('Text status');
  expect(await field.inputValue()).toBe('');
});

test('removes the statuses of a blocked contact, even while they are playing', async () => {
  const eve = await inbox.addFriend('Eve');
  await insert(eve, false, 'buy this');
  await press('Eve');
  await expectShown('buy this');
  await page.evaluate(id => window.block(id), eve);
  await expectShown('Share status updates');
  // The contact must vanish from the list as well, not just from the viewer.
  await page.getByRole('button', { name: 'Eve' }).waitFor({ state: 'detached' });
});
