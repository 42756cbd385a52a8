import path from 'node:path';
import type { Locator } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Inbox, startInbox } from '../../../../../tests/inbox';
import type {} from '../../media/testing/media_page';

let inbox: Inbox;
beforeAll(async () => {
  const module = path.join(import.meta.dirname, '../../media/testing/media_page.ts');
  inbox = await startInbox({ module });
  await inbox.page.evaluate(() => window.timeline.fillWithEveryKind());
}, 90_000);
afterAll(() => inbox.stop());

const getChat = (name: string) => inbox.page.getByTestId('chat-list').getByRole('button', { name });
const findMessage = (text: string) => inbox.page.locator('[id^=msg-]', { hasText: text }).last();

/** They are letters of a font of their own. */
const ICON = /[\ue000-\uf8ff]/g;

async function openMenu(target: Locator): Promise<void> {
  await target.click({ button: 'right' });
  await inbox.page.getByRole('menuitem').last().waitFor();
}

async function readMenu(): Promise<string[]> {
  const texts = await inbox.page.getByRole('menuitem').allTextContents();
  return texts.map(text => text.replace(ICON, ''));
}

test('each kind of message offers what can be done with it', async () => {
  const { page } = inbox;
  await getChat('Family').click();
  await findMessage('What?').waitFor();
  const rest = ['Forward', 'Info', 'Select', 'Delete'];
  const cases: [Locator, string[]][] = [
    [findMessage('What?'), ['Reply', 'Copy', ...rest]],
    [
      page.getByRole('link', { name: 'example.org' }),
      ['Reply', 'Copy', 'Forward', 'Copy URL', 'Info', 'Select', 'Delete'],
    ],
    [findMessage('This one was not sent.'), ['Resend', 'Copy', ...rest]],
    [findMessage('Garden'), ['Forward', 'Copy Community URL', 'Info', 'Select', 'Delete']],
    [findMessage('This message was deleted'), ['Select', 'Delete']],
    [findMessage('Media saved by'), ['Select', 'Delete']],
    [findMessage("can't be displayed"), ['Delete']],
  ];
  for (const [target, rows] of cases) {
    await openMenu(target);
    expect(await readMenu()).toEqual(rows);
    await page.keyboard.press('Escape');
    await page.getByRole('menuitem').first().waitFor({ state: 'detached' });
  }
});

test('by keys a reaction is given and taken back, while messages arrive, and a reply begun', async () => {
  const { page } = inbox;
  const ada = await page.evaluate(async () => {
    const id = await window.inbox.addFriend('Ada');
    await window.timeline.fill(id, 30);
    return id;
  });
  await getChat('Ada').click();
  const message = findMessage('Message 30');
  await message.press('Enter');
  await page.getByRole('menuitem', { name: 'Reply' }).waitFor();
  await page.evaluate(id => window.timeline.receive(id, 'Are you there?'), ada);
  await findMessage('Are you there?').waitFor();
  await page.keyboard.press('Tab');
  await page.keyboard.press('Space');
  const chip = message.getByRole('button', { name: 'Red Heart', pressed: true });
  const hasFocus = (target: Locator) => target.evaluate(element => element.matches(':focus'));
  await expect.poll(() => hasFocus(message)).toBe(true);
  await chip.press('Space');
  await chip.waitFor({ state: 'detached' });

  await message.press('Enter');
  await page.getByRole('button', { name: 'Toggle Emoji Picker' }).press('Enter');
  await expect.poll(() => hasFocus(page.locator('em-emoji-picker input[type=search]'))).toBe(true);
  await page.keyboard.press('Escape');
  await expect.poll(() => hasFocus(message)).toBe(true);

  await message.press('Enter');
  await page.getByRole('menuitem', { name: 'Reply' }).press('Enter');
  await page.getByTestId('quote-composition').waitFor();
  await expect.poll(() => hasFocus(page.getByTestId('message-input-text-area'))).toBe(true);
});

test('saves and forwards the files of an album that are still here, to the chat that was chosen', async () => {
  const { page } = inbox;
  const { withoutText, ...people } = await page.evaluate(async () => {
    const [ben, chike] = [
      await window.inbox.addFriend('Ben'),
      await window.inbox.addFriend('Chike'),
    ];
    const picture = await window.media.drawPicture('garden');
    const album = [await window.media.store(picture), await window.media.store(picture)];
    const lost = { contentType: 'image/png', error: true };
    await window.media.add(ben, [...album, lost], { body: 'Two of three' });
    await window.media.add(ben, album, { body: 'The garden' });
    const own = { type: 'outgoing', source: window.inbox.ourId(), sent: true } as const;
    const withoutText = await window.media.add(ben, [...album, lost], own);
    return { Ben: ben, Chike: chike, withoutText };
  });
  await getChat('Ben').click();
  await openMenu(page.locator(`#msg-${withoutText}`).getByRole('img').first());
  expect(await readMenu()).toEqual(['Save', 'Reply', 'Forward', 'Info', 'Select', 'Delete']);
  await page.keyboard.press('Escape');
  await page.getByRole('menuitem').first().waitFor({ state: 'detached' });
  const rows = page.getByRole('dialog').getByRole('button');
  const forward = async (text: string, latest: 'Ben' | 'Chike') => {
    await openMenu(findMessage(text).locator('.message-body'));
    await page.getByRole('menuitem', { name: 'Forward' }).click();
    await rows.filter({ hasText: 'Chike' }).waitFor();
    const before = await rows.allTextContents();
    await page.evaluate(id => window.media.moveToTop(id), people[latest]);
    await expect.poll(() => getChat(latest).evaluate(row => row.style.top)).toBe('0px');
    expect(await rows.allTextContents()).toEqual(before);
    await rows.filter({ hasText: 'Chike' }).click();
  };
  await forward('Two of three', 'Ben');
  await page.getByRole('alert').filter({ hasText: 'Attachment expired' }).waitFor();
  await forward('The garden', 'Chike');
  await expect
    .poll(() => page.evaluate(id => window.media.look(id), people.Chike))
    .toEqual(['The garden, 2 files', 'Two of three, 2 files']);
});
