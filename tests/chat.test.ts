/** Two people write to each other, each in a window of their own, on a network of this machine. */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Network, startNetwork } from '../devnet/network';
import { type Inbox, startInbox } from './inbox';

let network: Network;
let amaka: Inbox;
let bisi: Inbox;

beforeAll(async () => {
  network = await startNetwork();
  const options = { config: { deployment: network.deployment } };
  [amaka, bisi] = await Promise.all([startInbox(options), startInbox(options)]);
  const [idOfAmaka, idOfBisi] = await Promise.all(
    [amaka, bisi].map(({ page }) => page.evaluate(() => window.inbox.ourId())),
  );
  await amaka.page.evaluate(id => window.inbox.addFriend('Bisi', id), idOfBisi);
  await bisi.page.evaluate(id => window.inbox.addFriend('Amaka', id), idOfAmaka);
}, 120_000);
afterAll(async () => {
  await Promise.all([amaka, bisi].map(inbox => inbox?.stop()));
  await network?.stop();
});

/** Also while the chat is only opening. */
const write = async ({ page }: Inbox, text: string) => {
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
};

test('what one writes, the other reads, and answers', async () => {
  await amaka.page.getByRole('button', { name: 'Bisi' }).click();
  await write(amaka, 'are you there?');
  await bisi.page.getByText('are you there?').first().click();
  await write(bisi, 'always');
  await amaka.page.locator('[id^=msg-]', { hasText: 'always' }).waitFor();
  expect(await amaka.page.locator('[id^=msg-]').count()).toBe(2);
});
