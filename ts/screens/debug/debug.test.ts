import { expect, test } from 'vitest';
import { shareInbox } from '../../../tests/shared_inbox';

const inbox = shareInbox({ env: { VESSA_DEV: '1' } });

test('applies changed feature flags immediately, and rejects invalid flags that are pasted', async () => {
  const { page } = inbox;
  await inbox.addFriend('Bisi Adeyemi');
  await inbox.openChat('Bisi Adeyemi');
  await page.getByTestId('debug-menu-section').click();
  const toggle = page.locator('#feature-flag-toggle-alwaysShowRemainingChars');
  await toggle.getByRole('switch').click();
  // The composer behind the menu now shows the remaining characters.
  await page.getByText('5,000', { exact: true }).waitFor();

  const field = page.getByRole('textbox', { name: 'Feature flags' });
  const set = page.getByRole('button', { name: 'Set Feature Flags' });
  await field.fill('{"vessaBooleanFeatureFlags":{},"vessaDataFeatureFlags":null}');
  await set.click();
  await page.getByText('vessaDataFeatureFlags is not an object!').waitFor();
  expect(await toggle.getByRole('switch', { checked: true }).count()).toBe(1);

  const flags = { alwaysShowRemainingChars: 'yes', canToggleGiphy: false };
  await field.fill(JSON.stringify({ vessaBooleanFeatureFlags: flags, vessaDataFeatureFlags: {} }));
  await set.click();
  await page.getByText('Always show remaining chars: Feature flag is not a boolean').waitFor();
  await page.locator('#feature-flag-toggle-canToggleGiphy').getByRole('switch').click();

  await page.getByRole('button', { name: 'Popover Playground' }).click();
  const shown = page.getByText('Popover content', { exact: true }).filter({ visible: true });
  await expect.poll(() => shown.count()).toBe(6);
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await page.getByRole('heading', { name: 'Messages' }).waitFor();
});
