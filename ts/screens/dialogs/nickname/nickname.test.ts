/*
 * Drives the nickname dialog through the application's window, from the chat list's menu and from
 * the conversation settings. Both tests use the same inbox, so they add friends with different
 * names.
 */
import { expect, test } from 'vitest';
import { shareInbox } from '../../../../tests/shared_inbox';

const inbox = shareInbox();

// Takes long, because it starts the application twice.
test('shows a nickname in the chat list until it is removed, also after a restart', {
  timeout: 90_000,
}, async () => {
  await inbox.addFriend('Bisi');
  const openDialog = async (name: string) => {
    await inbox.openMenu(inbox.findChat(name));
    await inbox.page.getByText('Set Nickname').click();
    return inbox.page.getByRole('dialog');
  };

  const dialog = await openDialog('Bisi');
  await dialog.getByText('Choose a nickname for Bisi').waitFor();
  // The spaces at both ends are deliberate: the chat is looked up below without them.
  await dialog.getByRole('textbox').fill(' Little sister ');
  await dialog.getByRole('button', { name: 'Save' }).click();
  await dialog.waitFor({ state: 'detached' });
  await inbox.findChat('Little sister').waitFor();

  // The nickname is removed only after the restart, so finding the chat by it also shows that it
  // was stored.
  await inbox.restart();
  await (await openDialog('Little sister')).getByRole('button', { name: 'Remove' }).click();
  await inbox.findChat('Bisi').waitFor();
  await inbox.page.getByRole('dialog').waitFor({ state: 'detached' });
});

test('a key that is held down saves the nickname, but does not open the dialog again', async () => {
  await inbox.addFriend('Chidi');
  await inbox.openChat('Chidi');
  await inbox.findButton('Chat info').click();
  const settings = inbox.findDialog('conversationSettingsModal');
  await settings.getByRole('button', { name: 'Edit' }).press('Enter');
  const dialog = inbox.findDialog('nickNameModal');
  await dialog.getByRole('textbox').fill('Brother');
  await inbox.page.keyboard.down('Enter');
  await dialog.waitFor({ state: 'detached' });
  // A second "down" without an "up" in between is sent as a repeated key press, as when a key is
  // held. It comes after the dialog has gone, so it reaches whatever has the focus then.
  await inbox.page.keyboard.down('Enter');
  expect(await dialog.count()).toBe(0);
  await inbox.page.keyboard.up('Enter');
});
