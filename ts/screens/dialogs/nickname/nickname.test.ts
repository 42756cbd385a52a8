import { afterAll, beforeAll, test } from 'vitest';
import { type Inbox, startInbox } from '../../../../tests/inbox';

let inbox: Inbox;
beforeAll(async () => {
  inbox = await startInbox();
});
afterAll(() => inbox.stop());

// the application starts twice in it
test('a nickname stands in the list of chats, also after a restart, until it is removed', {
  timeout: 90_000,
}, async () => {
  await inbox.page.evaluate(() => window.inbox.addFriend('Bisi'));
  const row = (name: string) => inbox.page.getByTestId('chat-list').getByRole('button', { name });
  const openDialog = async (name: string) => {
    await row(name).click({ button: 'right' });
    await inbox.page.getByText('Set Nickname').click();
    return inbox.page.getByRole('dialog');
  };

  const dialog = await openDialog('Bisi');
  await dialog.getByText('Choose a nickname for Bisi').waitFor();
  await dialog.getByRole('textbox').fill(' Little sister ');
  await dialog.getByRole('button', { name: 'Save' }).click();
  await dialog.waitFor({ state: 'detached' });
  await row('Little sister').waitFor();

  await inbox.restart();
  await (await openDialog('Little sister')).getByRole('button', { name: 'Remove' }).click();
  await row('Bisi').waitFor();
  await inbox.page.getByRole('dialog').waitFor({ state: 'detached' });
});
