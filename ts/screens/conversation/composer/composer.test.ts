import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Inbox, startInbox } from '../../../../tests/inbox';

let inbox: Inbox;
beforeAll(async () => {
  inbox = await startInbox();
});
afterAll(() => inbox.stop());

test('what is typed stands in the chat', async () => {
  const { page } = inbox;
  await page.evaluate(() => window.inbox.addFriend('Bisi'));
  await page.getByRole('button', { name: 'Bisi' }).click();
  await page.keyboard.type('Hello <b>Bisi</b> & all');
  await page.keyboard.press('Shift+Enter');
  await page.keyboard.type('how are you?');
  await page.keyboard.press('Enter');
  await page.locator('[id^=msg-]').waitFor();
  expect(await page.locator('[id^=msg-]').innerText()).toContain(
    'Hello <b>Bisi</b> & all\nhow are you?',
  );
});
