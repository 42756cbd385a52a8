/** A room of a community server, joined in the window while somebody else writes there. */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Network, startNetwork } from '../devnet/network';
import { type Device, endDevices, startDevice } from '../ts/mains/testing/start_device';
import { type Inbox, startInbox } from './inbox';

vi.setConfig({ testTimeout: 60_000, hookTimeout: 120_000 });

let network: Network;
let inbox: Inbox;
let ben: Device;
let lounge: string;

beforeAll(async () => {
  network = await startNetwork();
  const { deployment, communities } = network;
  [inbox, ben] = await Promise.all([
    startInbox({ config: { deployment } }),
    startDevice(network, 2),
  ]);
  lounge = `https://${deployment.TOLVAN_DOMAIN}/lounge`;
  await ben.do('joinCommunity', `${lounge}?public_key=${communities.key}`);
  await ben.do('writePost', lounge, 'Who is there?');
});
afterAll(async () => {
  await Promise.all([inbox?.stop(), endDevices([ben])]);
  await network.stop();
});

const readAsBen = async () => {
  await ben.do('pollCommunities');
  return (await ben.do('lookAtRoom', lounge))?.posts;
};

test('a room is joined from the list, with what was written there before', async () => {
  const { page } = inbox;
  await page.getByRole('button', { name: 'New chat' }).click();
  await page.getByText('Join Community').click();
  await page.getByRole('button', { name: 'Lounge' }).click();
  const post = page.getByText('Who is there?').last();
  await post.waitFor();
  await page.getByRole('textbox', { name: 'Message', exact: true }).fill('I am');
  await page.keyboard.press('Enter');
  await expect.poll(readAsBen).toEqual(['Who is there?, sent', 'I am']);
  await ben.do('react', lounge, 'I am', '🎉');
  await page.getByText('🎉').first().waitFor();
});
