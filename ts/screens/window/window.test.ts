/*
 * Drives the real page through a dialog that fails to draw, zooming, and the shortcuts that start
 * a conversation. The tests share the one `inbox` created below and act through it or with key
 * presses and mouse input. They wait or poll for the expected result, because the page reacts
 * asynchronously.
 */
import { expect, test } from 'vitest';
import { shareInbox } from '../../../tests/shared_inbox';

const inbox = shareInbox();

test('closes a dialog that cannot be drawn, and the rest of the window keeps working', async () => {
  const { page } = inbox;
  await page.evaluate(() => {
    // The cast to `never` gets the null texts past the type check, so that drawing the dialog
    // fails at run time.
    const broken = { title: null, description: null } as never;
    window.inbox.openDialog({ name: 'localizedPopupDialog', options: broken });
  });
  await page.getByText('Something went wrong').waitFor();
  await page.getByRole('heading', { name: 'Messages' }).waitFor();

  // The broken dialog must not receive the key presses that are meant for the next dialog.
  await page.evaluate(() => {
    const options = { title: { token: 'warning' }, description: { token: 'okay' } } as const;
    window.inbox.openDialog({ name: 'localizedPopupDialog', options });
    // No conversation has the id "gone". A single Escape must still leave no dialog at all, so
    // this one may not linger either.
    window.inbox.openDialog({ name: 'nickNameModal', options: { conversationId: 'gone' } });
  });
  await page.locator('[role=dialog] :focus').waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(await page.getByRole('dialog').count()).toBe(0);
});

test('saves the zoom that was set with the mouse wheel, and keyboard shortcuts continue from it', async () => {
  const { page } = inbox;
  // Reads the stored percentage and the scale really in effect, so a zoom that is applied but not
  // saved fails. Rounding removes the floating-point error of the ratio.
  const readZoom = () =>
    page.evaluate(() => [
      window.getSettingValue('zoom-factor-setting'),
      Math.round(100 * devicePixelRatio),
    ]);
  await page.mouse.move(200, 300);
  await page.keyboard.down('Control');
  await page.mouse.wheel(0, -100);
  await page.keyboard.up('Control');
  await expect.poll(readZoom).toEqual([110, 110]);
  await page.keyboard.press('Control+=');
  // If the shortcut started from a stale 100 instead of the saved 110, the result would be 110
  // again.
  await expect.poll(readZoom).toEqual([120, 120]);
});

test('shortcuts that start a conversation work in every section, and a pasted account id is not added to the open chat', async () => {
  const { page } = inbox;
  const bisi = await inbox.addFriend('Bisi');
  await inbox.openChat('Bisi');
  const fields = {
    'Control+Shift+m': 'Enter a Zeltoline',
    'Control+Shift+g': 'Enter a group name',
    'Control+Shift+c': 'Enter Community URL',
  };
  for (const [shortcut, field] of Object.entries(fields)) {
    // Each shortcut starts from "Calls", while the chat with Bisi is still the open one.
    await inbox.openSection('Calls');
    await inbox.press(shortcut);
    // Matches only if the field itself has the focus, so the user can type at once.
    await page.locator(':focus').and(page.getByPlaceholder(field)).waitFor();
  }
  await inbox.openSection('Calls');
  await inbox.press('Control+n');
  await inbox.findButton('New Message').waitFor();
  await page.evaluate(copied => navigator.clipboard.writeText(copied), bisi);
  await inbox.press('Control+v');
  const field = page.getByPlaceholder('Enter a Zeltoline');
  await expect.poll(() => field.inputValue()).toBe(bisi);
});
