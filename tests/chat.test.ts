/** Two people write to each other, each in a window of their own, on a network of this machine. */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Network, startNetwork } from '../devnet/network';
import { makeTestAccount } from '../ts/data/testing/test_account';
import { seal } from '../ts/messaging/testing/connect_messenger';
import { hostileMessages } from '../ts/messaging/testing/hostile_messages';
import { DURATION } from '../ts/util/constants';
import { fromUInt8ArrayToBase64 } from '../ts/util/string';
import { type Inbox, startInbox } from './inbox';

/**
 * The test account and the sealed messages are both made from this number, so the messages come
 * from the same account that is added as Eve.
 */
const HOSTILE = 10;

let network: Network;
let amaka: Inbox;
let bisi: Inbox;

beforeAll(async () => {
  // The network has to run first, because both windows are given its deployment. The ids can be
  // exchanged only once both windows are open.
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
  // The windows stop before the network that they use. An inbox that never started is skipped.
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
  // Bisi opens the chat by clicking the text itself. It may appear in more than one place, hence
  // the first match.
  await bisi.page.getByText('are you there?').first().click();
  await write(bisi, 'always');
  await amaka.page.locator('[id^=msg-]', { hasText: 'always' }).waitFor();
  // Exactly two, so neither message may be shown twice.
  expect(await amaka.page.locator('[id^=msg-]').count()).toBe(2);
});

test('hostile messages leave the window usable', async () => {
  const { page } = amaka;
  const { accountId } = await makeTestAccount(HOSTILE);
  await page.evaluate(id => window.inbox.addFriend('Eve', id), accountId);
  const ourId = await page.evaluate(() => window.inbox.ourId());
  const storedAt = Date.now();
  for (const data of await seal(HOSTILE, ourId, hostileMessages)) {
    // Puts the sealed messages straight into the store of a node, from which Amaka's window has to
    // fetch them like any others.
    network.nodes[0].context.messages.add(ourId, {
      namespace: 0,
      data: fromUInt8ArrayToBase64(data),
      storedAt,
      expiresAt: storedAt + DURATION.DAYS,
    });
  }
  await page.getByRole('button', { name: 'gpj.gpj' }).click();
  const messages = page.locator('[id^=msg-]');
  await messages.getByText('invisible name').waitFor();
  // Counts messages whose content is wider than their box. One pixel is tolerated for rounding:
  // 301 in a box of 300 passes, 302 is counted.
  const countTooWide = (elements: Element[]) =>
    elements.filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth + 1).length;
  expect(await messages.evaluateAll(countTooWide)).toBe(0);
  // The window still has to react to clicks after showing all this.
  await page.getByRole('main').getByText('gpj.gpj').first().click();
  await page.getByText('Copy Account ID').waitFor();
});
