import { mkdirSync } from 'node:fs';
import path from 'node:path';
import { afterAll, beforeAll, test } from 'vitest';
import { type Network, startNetwork } from '../devnet/network';
import { type Inbox, startInbox } from './inbox';

let network: Network;
let inbox: Inbox;
beforeAll(async () => {
  network = await startNetwork();
  inbox = await startInbox({
    module: path.join(import.meta.dirname, '../ts/messaging/attachments/testing/files_page.ts'),
    config: { deployment: network.deployment },
  });
}, 200_000);
afterAll(async () => {
  await inbox?.stop();
  await network?.stop();
}, 60_000);
test('tour', async () => {
  const dir = '/tmp/tour';
  mkdirSync(dir, { recursive: true });
  const { page } = inbox;
  const shot = async (n: string) => {
    await page.waitForTimeout(700);
    await page
      .screenshot({ path: `${dir}/${n}.png` })
      .catch(e => console.log(n, String(e).slice(0, 200)));
  };
  const names = ['Bisi Adeyemi', 'Chidi', 'Dayo 🌻', 'Family of Amaka and friends from Lagos'];
  const ids: string[] = [];
  for (const n of names) ids.push(await page.evaluate(n => window.inbox.addFriend(n), n));
  await page.evaluate(async ids => {
    await window.files.send(ids[0], []);
    await window.files.send(ids[0], [{ contentType: 'image/png', size: 300_000 }]);
    await window.files.send(ids[0], [
      { contentType: 'image/png', size: 300_000 },
      { contentType: 'image/png', size: 200_000 },
      { contentType: 'image/png', size: 300_000 },
    ]);
    await window.files.send(ids[0], [{ contentType: 'application/zip', size: 30_000 }]);
    await window.files.send(ids[1], []);
  }, ids);
  await shot('01-inbox');
  await page.getByText('Bisi Adeyemi').first().click();
  await shot('02-chat');
  const labels = await page
    .getByRole('navigation')
    .first()
    .getByRole('button')
    .evaluateAll(bs => bs.map(b => b.getAttribute('aria-label') ?? b.textContent));
  console.log(labels);
  for (const l of ['Wallet', 'Settings', 'Status', 'Calls']) {
    const b = page.getByRole('button', { name: l, exact: true });
    if (await b.count()) {
      await b.first().click();
      await shot(`03-${l}`);
    }
  }
  // every settings page
  const rows = await page
    .locator('[data-testid*="settings"], [role=listitem] button, main button')
    .evaluateAll(bs => bs.map(b => (b.textContent ?? '').slice(0, 30)));
  console.log(rows.slice(0, 40));
}, 300_000);
