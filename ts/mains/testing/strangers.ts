/**
 * Starts people who have met in a community and know each other only by blinded ids. Each has two devices.
 *
 *     const meeting = share(startMeeting, 'end');
 *     const amaka = await meeting.join('Amaka');
 */
import { expect } from 'vitest';
import { type Network, startNetwork } from '../../../devnet/network';
import { type Device, endDevices, startDevice } from './start_device';

export interface Stranger {
  name: string;
  account: number;
  devices: Device[];
  id: string;
  blindedId: string;
}

export async function startMeeting() {
  const network = await startNetwork();
  const { url, key, rooms } = network.communities;
  const lounge = `${url.replace('http:', 'https:')}/lounge`;
  const started: Device[] = [];
  let accounts = 0;

  async function addDevice(account: number): Promise<Device> {
    const device = await startDevice(network, account);
    started.push(device);
    await device.do('joinCommunity', `${url}/lounge?public_key=${key}`);
    await device.do('acceptLetters');
    await device.do('turnOnReadReceipts');
    return device;
  }

  return {
    network: network as Network,
    lounge,
    addDevice,
    /** Starts the devices of a new member, who writes a post in the lounge. */
    async join(name: string): Promise<Stranger> {
      const account = ++accounts;
      const devices = await Promise.all([addDevice(account), addDevice(account)]);
      const readPosts = () => rooms.recentPosts('lounge');
      const count = readPosts().length;
      await devices[0].do('writePost', lounge, `I am ${name}`);
      await expect.poll(() => readPosts().length).toBe(count + 1);
      const [{ vessa_id: blindedId }] = readPosts();
      return { name, account, devices, id: await devices[0].do('getAccountId'), blindedId };
    },
    /** Kills the device, as in a power failure, and starts it again. */
    async restart({ account, devices }: Stranger, device: Device): Promise<void> {
      await device.kill();
      const again = await startDevice(network, account, device.folder);
      started.push(again);
      devices[devices.indexOf(device)] = again;
      await again.do('startCommunities');
    },
    /** Lets all devices exchange everything with the network. */
    async settle(people: Stranger[]): Promise<void> {
      for (let round = 0; round < 3; round++) {
        const calls = people.flatMap(({ devices }) =>
          devices.map(async device => {
            await device.do('push');
            await device.do('pollCommunities');
            await device.do('poll');
          }),
        );
        await Promise.all(calls);
      }
    },
    endDevices: () => endDevices(started.splice(0)),
    async end() {
      await endDevices(started);
      await network.stop();
    },
  };
}

/** Returns the direct chats of all devices of a person. */
export const readChats = async ({ devices }: Stranger) =>
  (await Promise.all(devices.map(device => device.do('readDirectChats')))).flat();
