/** Tests that a person who uses the keyboard and a screen reader, in Arabic, hears what others see. */
import { expect, test } from 'vitest';
import { sharePeople } from './shared_inbox';

/** How long a test with two windows may take on a busy machine, in milliseconds. */
const PATIENCE = 120_000;

const people = sharePeople(['Amaka', 'Bisi'], { env: { LANGUAGE: 'ar' } });
const [amaka, bisi] = people.inboxes;

/** Waits until screen readers are told this text. Call it before that happens, since the text soon disappears. */
const hear = (text: string) =>
  amaka.page.locator('[aria-live=polite] > p', { hasText: text }).waitFor();

test(
  'screen readers hear new messages, statuses, suggestions, and the last question before erasing the device',
  async () => {
    const { page } = amaka;
    expect(await page.locator('html').getAttribute('lang')).toBe('ar');

    await amaka.openChat('Bisi');
    await bisi.openChat('Amaka');
    const message = hear('Bisi: Are you there?');
    await bisi.findDraft().fill('Are you there?');
    await bisi.press('Enter');
    await message;

    await bisi.openSection('Status');
    await bisi.findButton('Text status').click();
    await bisi.page.getByPlaceholder('Type a status').fill('New shoes!');
    await bisi.findButton('Share').click();
    await amaka.openSection('Status');
    const row = page.getByRole('button', { name: /^Bisi/ });
    const status = hear('New shoes!');
    await row.press('Enter');
    await page.getByRole('group', { name: 'Bisi' }).and(page.locator(':focus')).waitFor();
    await status;
    // The status closes automatically.
    await row.and(page.locator(':focus')).waitFor();
    await amaka.openSection('Chat');

    await amaka.findDraft().focus();
    await page.keyboard.type(':smile');
    await amaka.press('ArrowDown');
    const suggestion = page.getByRole('option', { selected: true });
    const id = await suggestion.getAttribute('id');
    expect(await amaka.findDraft().getAttribute('aria-activedescendant')).toBe(id);
    await amaka.press('Escape');

    const dialog = await amaka.openDialog({ name: 'deleteAccountModal', options: {} });
    await dialog.getByTestId('vessa-confirm-ok-button').focus();
    await amaka.press('Enter');
    await dialog.getByTestId('modal-description').and(page.locator(':focus')).waitFor();
  },
  PATIENCE,
);
