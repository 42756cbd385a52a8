import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Network, startNetwork } from '../../devnet/network';
import { type Device, endDevices, startDevice } from './testing/start_device';

let network: Network;
let ada: Device;
let ben: Device;
let room: string;

beforeAll(async () => {
  network = await startNetwork();
  [ada, ben] = await Promise.all([1, 2].map(number => startDevice(network, number)));
  const { url, key } = network.communities;
  room = `${url.replace('http:', 'https:')}/lounge`;
  for (const device of [ada, ben]) {
    expect(await device.do('joinCommunity', `${url}/lounge?public_key=${key}`)).toBe(true);
  }
}, 60_000);
afterAll(async () => {
  await endDevices([ada, ben]);
  await network.stop();
});

async function see(device: Device): Promise<string[] | undefined> {
  await device.do('pollCommunities');
  return (await device.do('lookAtRoom', room))?.posts;
}

test('people talk in a room', async () => {
  await ada.do('writePost', room, 'Hello');
  await expect.poll(() => see(ben)).toEqual(['Hello']);
  await ben.do('react', room, 'Hello', '🎉');
  await ben.do('writePost', room, 'Hi');
  await expect.poll(() => see(ada)).toEqual(['Hello, sent, 🎉1', 'Hi']);
  await expect.poll(() => see(ben)).toEqual(['Hello, 🎉1', 'Hi, sent']);
});
