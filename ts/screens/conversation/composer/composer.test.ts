import path from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Inbox, startInbox } from '../../../../tests/inbox';
import type {} from './testing/composer_page';

let inbox: Inbox;
beforeAll(async () => {
  inbox = await startInbox({
    module: path.join(import.meta.dirname, 'testing/composer_page.ts'),
  });
});
afterAll(() => inbox.stop());

async function openChat(name: string): Promise<void> {
  const { page } = inbox;
  await page.evaluate(friend => window.inbox.addFriend(friend), name);
  await page.getByRole('button', { name }).click();
  await getField().and(page.locator(':focus')).waitFor();
}

const getField = () => inbox.page.getByRole('textbox', { name: 'Message' });
const getMessages = () => inbox.page.locator('[id^=msg-]');

test('what is typed stands in the chat', async () => {
  const { page } = inbox;
  await openChat('Bisi');
  await page.keyboard.type('Hello <b>Bisi</b> & all');
  await page.keyboard.press('Shift+Enter');
  await page.keyboard.type('how are you?');
  await page.keyboard.press('Enter');
  await getMessages().waitFor();
  expect(await getMessages().innerText()).toContain('Hello <b>Bisi</b> & all\nhow are you?');
});

test('the recovery password leaves only after a warning, and "Cancel" leaves it in place', async () => {
  const { page } = inbox;
  await openChat('Chidi');
  const phrase = await page.evaluate(() => window.composer.getCurrentRecoveryPhrase()!);
  await page.keyboard.insertText(phrase.replaceAll(' ', '  '));
  await page.keyboard.press('Enter');
  await page.getByTestId('vessa-confirm-cancel-button').click();
  expect((await getField().innerText()).split(/\s+/)).toEqual(phrase.split(' '));
  expect(await getMessages().count()).toBe(0);

  await getField().press('Enter');
  await page.getByTestId('vessa-confirm-ok-button').click();
  await getMessages().waitFor();
  expect(await getField().innerText()).toBe('');
});

test('people are mentioned by their id, and each chat keeps what stands in its composer', async () => {
  const { page } = inbox;
  await openChat('Bola');
  await page.keyboard.type('@bo');
  await page.getByRole('option', { name: 'Bola' }).waitFor();
  await page.keyboard.press('Enter');
  await openChat('Emeka');
  expect(await getField().innerText()).toBe('');
  await page.getByRole('button', { name: 'Bola' }).click();
  await page.keyboard.type('& :thumbsu');
  await page.getByRole('option').first().waitFor();
  await page.keyboard.press('Enter');
  expect(await getField().innerText()).toBe('@Bola & 👍');
  expect(await getMessages().count()).toBe(0);
  await page.keyboard.press('Enter');
  await getMessages().waitFor();
  const sent = await page.evaluate(() => window.composer.getOpenMessages());
  expect(sent).toEqual([expect.stringMatching(/^@05[0-9a-f]{64} & 👍$/)]);
});

test('lines are pasted as they are, and the menu undoes and does again what keys and panels did', async () => {
  const { page } = inbox;
  await openChat('Femi');
  await page.keyboard.type('one');
  await page.evaluate(() => navigator.clipboard.writeText('\r\n<two>\n\n'));
  await page.keyboard.press('Control+V');
  await page.keyboard.type(':smile');
  await page.getByRole('option').first().waitFor();
  await page.keyboard.press('Enter');
  const written = 'one\n<two>\n\n😄';
  expect(await getField().innerText()).toBe(written);

  const choose = async (name: string) => {
    await page.getByRole('menuitem', { name: 'Edit' }).click();
    await page.getByRole('menuitem', { name }).click();
  };
  await choose('Undo');
  await expect.poll(() => getField().innerText()).toBe('one\n<two>\n\n:smile');
  await choose('Redo');
  await expect.poll(() => getField().innerText()).toBe(written);
});
