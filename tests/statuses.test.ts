/** Three people share statuses, each in a window of their own, on a network that fails now and then. */
import { readdir } from 'node:fs/promises';
import path from 'node:path';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { beforeAll, expect, test } from 'vitest';
import { DURATION } from '../ts/util/constants';
import type {} from './devices_page';
import { sharePeople } from './shared_inbox';

/** How long a test with three windows may take on a busy machine, in milliseconds. */
const PATIENCE = 180_000;
/** The text of the row "My status" after all contacts have received our status. */
const SENT = /^My status .*(now|ago)$/;
/**
 * The same row while the status still waits to be sent or uploaded.
 */
const SENDING = /^My status .*Sending$/;

const people = sharePeople(['Amaka', 'Bisi', 'Chidi'], {
  module: path.join(import.meta.dirname, 'devices_page.ts'),
});
/**
 * The order is that of the names: 0 is Amaka, 1 is Bisi, 2 is Chidi. The tests pick windows by
 * these numbers.
 */
const { inboxes } = people;

beforeAll(async () => {
  for (const inbox of inboxes) {
    await inbox.page.evaluate(() => window.chat.turnOnReadReceipts());
    // A restarted window doesn't keep this section open, so the tests open it again after each
    // restart.
    await inbox.openSection('Status');
  }
});

/**
 * Returns when our own row matches `state`: `SENT` on a working network, `SENDING` where a fault
 * is meant to hold the status back.
 */
async function shareText(page: Page, text: string, state: RegExp): Promise<void> {
  await page.getByRole('button', { name: 'Text status' }).click();
  await page.getByPlaceholder('Type a status').fill(text);
  await page.getByRole('button', { name: 'Share' }).click();
  await page.getByRole('button', { name: state }).waitFor();
}

/** Opens a status and pauses it, because it could end before a slow machine has checked it. */
async function play(page: Page, name: RegExp): Promise<void> {
  await page.getByRole('button', { name }).click();
  await page.keyboard.press(' ');
}

/** Opens the only status of a person, checks its text, and closes it. */
async function watch(page: Page, author: string, text: string): Promise<void> {
  await play(page, new RegExp(`^${author} .*(now|ago)$`));
  await page.getByRole('main').getByText(text).waitFor();
  // Goes past the end of the only status, which closes the view. A status delivered twice would
  // still be showing here, and the next line would time out.
  await page.keyboard.press('ArrowRight');
  await page.getByText('Share status updates').waitFor();
}

test(
  'delivers each status once, even if it could not be sent or uploaded before quitting, and shows who has seen it',
  async () => {
    const [photographer, bisi, offline] = inboxes.map(({ page }) => page);
    // Without `on`, the fault isn't limited to one kind of request. Together with the offline
    // browser it keeps the status from leaving the device.
    people.network.faults.add({ refuse: true });
    await offline.context().setOffline(true);
    await shareText(offline, 'On the road', SENDING);
    // The old page ends with its process, so the test goes on with the new one. The unsent status
    // has to come from the disk.
    const chidi = await inboxes[2].restart();
    people.network.faults.clear();
    await inboxes[2].openSection('Status');

    // The network stores the message but its answer is lost, twice. The sender has to try again,
    // and the others must still see one status.
    people.network.faults.add({ on: 'store', loseAnswer: true, times: 2 });
    await shareText(bisi, 'New shoes!', SENT);

    people.network.faults.add({ on: 'POST /file', status: 507 });
    const photo = sharp({ create: { width: 2000, height: 1000, channels: 3, background: 'teal' } });
    const fileInput = photographer.locator('input[type=file]');
    const unreadable = { mimeType: 'image/heic', buffer: Buffer.from('no picture') };
    await fileInput.setInputFiles({ name: 'sea.heic', ...unreadable });
    await photographer.getByText("This picture can't be read. Choose another one.").waitFor();
    // A file that can't be read must not be shareable, even after the message has appeared.
    expect(await photographer.getByRole('button', { name: 'Share' }).isDisabled()).toBe(true);
    await photographer.getByRole('button', { name: 'Close' }).click();
    await fileInput.setInputFiles({
      name: 'sea.png',
      mimeType: 'image/png',
      buffer: await photo.png().toBuffer(),
    });
    const caption = photographer.getByPlaceholder('Add a caption…');
    await caption.fill('The sea');
    // Use the keyboard of the page, because the text field may be gone before the second press.
    for (let count = 0; count < 2; count++) await photographer.keyboard.press('Enter');
    // The upload is refused, so the status stays in this state, and the application ends with the
    // work unfinished.
    await photographer.getByRole('button', { name: SENDING }).waitFor();
    await inboxes[0].application.end();
    people.network.faults.clear();
    const amaka = await inboxes[0].restart();
    await inboxes[0].openSection('Status');

    // Each person watches both others. These six views also prove that the two delayed statuses
    // have arrived.
    await watch(amaka, 'Bisi', 'New shoes!');
    await watch(amaka, 'Chidi', 'On the road');
    await watch(bisi, 'Amaka', 'The sea');
    await watch(bisi, 'Chidi', 'On the road');
    await watch(chidi, 'Amaka', 'The sea');
    await watch(chidi, 'Bisi', 'New shoes!');
    for (const page of [amaka, bisi, chidi]) {
      await play(page, SENT);
      // Two viewers is the full number here. A smaller one would mean that a view was lost.
      await page.getByRole('button', { name: 'Viewed by 2' }).click();
      await page.keyboard.press('Escape');
    }
  },
  PATIENCE,
);

test(
  'keeps statuses after a restart, and deletes them with their files after a day',
  async () => {
    // Only the first two windows restart. Chidi's keeps running, so the deletion below is checked
    // with and without a restart.
    const [amaka, bisi] = await Promise.all(inboxes.slice(0, 2).map(inbox => inbox.restart()));
    await inboxes[1].openSection('Status');
    // Bisi has seen the statuses before the restart, and this must still be known.
    await bisi.getByText('Viewed updates').waitFor();
    await play(bisi, /^Amaka/);
    await bisi.getByRole('img', { name: 'The sea' }).waitFor();
    await inboxes[0].openSection('Status');
    await play(amaka, SENT);
    await amaka.getByRole('button', { name: 'Viewed by 2' }).waitFor();

    // Moves the time by one day instead of waiting for it.
    people.network.faults.add({ skewMs: DURATION.DAYS });
    for (const inbox of inboxes) {
      const { page, application } = inbox;
      const hasStatuses = async () => {
        // Leaving the section and opening it again makes each poll look at a freshly opened list.
        await inbox.openSection('Chat');
        await inbox.openSection('Status');
        return page.getByText('Just now').or(page.getByText(' ago')).first().isVisible();
      };
      await expect.poll(hasStatuses, { timeout: 60_000 }).toBe(false);
      const folder = path.join(application.userDataPath, 'zelto-status');
      // The files may go a little later than the rows, so the folder is polled as well.
      await expect.poll(() => readdir(folder)).toEqual([]);
    }
  },
  PATIENCE,
);
