import path from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Inbox, startInbox } from '../../../../tests/inbox';
import type {} from './testing/timeline_page';

let inbox: Inbox;
beforeAll(async () => {
  const module = path.join(import.meta.dirname, 'testing/timeline_page.ts');
  inbox = await startInbox({ module });
});
afterAll(() => inbox.stop());

test('a conversation is read from its end to its beginning', async () => {
  const { page } = inbox;
  await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Bisi');
    await window.timeline.fill(id, 500);
  });
  await page.getByRole('button', { name: 'Bisi' }).click();
  await page.getByText('Message 500', { exact: true }).waitFor();
  await page.locator('#messages-container').hover();
  for (let i = 0; i < 400; i++) {
    await page.mouse.wheel(0, -300);
    await page.waitForTimeout(20);
    if (await page.getByText('Message 1', { exact: true }).count()) break;
  }
  expect(await page.getByText('Message 1', { exact: true }).count()).toBe(1);
});
