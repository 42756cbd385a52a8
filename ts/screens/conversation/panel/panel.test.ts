/*
 * Runs the details panel and the attachment gallery in a real page, from the context menu of a
 * message to the closing of the panel. The tests use one inbox, and each adds a friend with a name
 * of its own, so that its chat and message can be found without mixing them up with those of
 * another test. Data is prepared inside the page through helpers on window, and the checks wait
 * for visible texts and roles.
 */
import path from 'node:path';
import { test } from 'vitest';
import { shareInbox } from '../../../../tests/shared_inbox';
import type {} from '../media/testing/media_page';

const inbox = shareInbox({
  module: path.join(import.meta.dirname, '../media/testing/media_page.ts'),
});

// The order of the steps matters: the message is needed until the end, where its removal must
// close the panel that shows it.
test('shows the details of a message and its files, and closes when the message is deleted', async () => {
  const { page } = inbox;
  const [ada, message] = await page.evaluate(async () => {
    const { media, timeline } = window;
    const id = await window.inbox.addFriend('Ada');
    const own = { type: 'outgoing', source: window.inbox.ourId(), sent: true } as const;
    // The two files differ in what the panel can say about them: the picture has a resolution and
    // the sound has a length. So the text found shows which file is current.
    const files = [
      await media.store(await media.drawPicture('one'), { fileName: 'one.png' }),
      await media.store(media.hum(3), { fileName: 'two.wav' }),
    ];
    await timeline.fill(id, 1);
    return [id, await media.add(id, files, { ...own, body: 'Two files' })];
  });
  await inbox.openChat('Ada');
  await page.locator('#messages-container').getByText('Two files').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Info' }).click();
  const panel = page.getByRole('complementary');
  await panel.getByText('1200x900').waitFor();
  // The key press gives "Next" the focus before it moves to the second and last file. There "Next"
  // is hidden, and the focus must have moved to "Previous", which is checked below.
  await panel.getByRole('button', { name: 'Next' }).press('Enter');
  await panel.getByText('3 seconds').waitFor();
  await panel.getByRole('button', { name: 'Previous' }).and(page.locator(':focus')).waitFor();

  const settings = await inbox.openDialog({
    name: 'conversationSettingsModal',
    options: { conversationId: ada, settingsModalPage: 'default' },
  });
  // The gallery replaces the message details in the same panel. It is opened here from the
  // settings dialog and further down through "Chat info".
  await settings.getByText('Attachments').click();
  await panel.getByText('Media', { exact: true }).waitFor();

  await page.keyboard.press('Escape');
  await panel.waitFor({ state: 'detached' });

  await page.getByRole('button', { name: 'Chat info' }).click();

  await page.getByRole('dialog').getByText('Attachments').click();
  // An image in the panel proves that the picture was listed as media and that its thumbnail was
  // drawn.
  await panel.getByRole('img').waitFor();

  await page.getByRole('button', { name: 'Close panel' }).click();
  await panel.waitFor({ state: 'detached' });

  await page.locator('#messages-container').getByText('Two files').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Info' }).click();
  await panel.getByText('1200x900').waitFor();

  // Removes the message while its details are open. The panel has to close without any action of
  // the user.
  await page.evaluate(id => window.timeline.remove(id), message);
  await panel.waitFor({ state: 'detached' });
});

// The message has no files, so this covers a change of the error alone, while the panel stays
// open.
test('the details of a failed message no longer contain the error once the message is sent', async () => {
  const { page } = inbox;
  const message = await page.evaluate(async () => {
    const failed = { type: 'outgoing', source: window.inbox.ourId(), errors: 'no answer' } as const;
    return window.media.add(await window.inbox.addFriend('Bisi'), [], { ...failed, body: 'Hello' });
  });
  await inbox.openChat('Bisi');
  await inbox.openMenu(inbox.findMessage('Hello'));
  await page.getByRole('menuitem', { name: 'Info' }).click();
  // A locator is evaluated anew at each use, so the same one can wait for the error to appear and
  // later to vanish.
  const error = page.getByRole('complementary').getByText('no answer');
  await error.waitFor();
  // Clears the error and marks the message as sent in one change. The panel must read the stored
  // details again to notice it.
  await page.evaluate(id => window.timeline.change(id, { errors: undefined, sent: true }), message);
  await error.waitFor({ state: 'detached' });
});

// The panel is opened first, so that it is there to cover the message when the search result is
// clicked.
test('when the user clicks on a search result, closes the panel if it would cover the message', async () => {
  const { page } = inbox;
  await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Chidi');
    await window.media.add(id, [], { body: 'The quinces are ripe' });
  });
  await inbox.openChat('Chidi');
  await inbox.openMenu(inbox.findMessage('quinces'));
  await page.getByRole('menuitem', { name: 'Info' }).click();
  await page.getByPlaceholder('Search chats and messages').fill('quinces');
  await page.getByRole('button', { name: 'quinces' }).click();
  // This click is the actual check: Playwright waits until the element itself would receive the
  // click, so it times out if the panel still covers the message.
  await inbox.findMessage('quinces').click();
});
