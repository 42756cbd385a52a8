/**
 * Two people with two devices each write to each other, and delete some messages for everyone. Meanwhile a
 * fifth of the requests fails in different ways, and the applications are killed at random. CHAT_MESSAGES
 * sets the number of messages.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { Fault } from '../../devnet/faults';
import { type Network, startNetwork } from '../../devnet/network';
import { sleepFor } from '../util/promise';
import { uuidV4 } from '../util/uuid';
import { type Device, endDevices, startDevice } from './testing/start_device';

const MESSAGES = Number(process.env.CHAT_MESSAGES ?? 30);
const MOST_AT_ONCE = 10;
const MESSAGES_PER_KILL = 50;
/**
 * For one second in every fourth round, all answers of the nodes get lost, although they store the messages.
 */
const ROUNDS_PER_OUTAGE = 4;
/** The number of the test account that each device uses. */
const ACCOUNTS = [1, 2, 1, 2];

let network: Network;
let devices: Device[];
let ids: string[];
let kills = 0;
let outages = 0;

beforeAll(async () => {
  network = await startNetwork();
  devices = await Promise.all(ACCOUNTS.map(number => startDevice(network, number)));
  ids = await Promise.all(devices.map(device => device.do('getAccountId')));
}, 120_000);
afterAll(async () => {
  await endDevices(devices);
  await network.stop();
});

const otherAccount = (index: number) => (index + 1) % 2;
const random = (count: number) => Math.floor(Math.random() * count);

/**
 * Falsifies the answer of a node: leaves out the hash of a stored message, and garbles retrieved messages.
 */
const lie = ({
  hash,
  messages,
  ...rest
}: {
  hash?: string;
  messages?: Array<{ data: string }>;
}) => ({
  ...rest,
  messages: messages?.map(message => ({ ...message, data: btoa('noise') })),
});

function letRequestsFail(): void {
  const ways: Array<Partial<Fault>> = [{ refuse: true }, { hang: true }, { status: 500 }];
  // Each request passes three relays, so this affects one request in 20.
  for (const way of ways) network.faults.add({ on: 'relay', when: () => random(60) === 0, ...way });
  for (const on of ['store', 'retrieve']) {
    network.faults.add({ on, when: () => random(20) === 0, change: lie });
  }
}

/** Kills the device, as in a power failure, and starts it again. */
async function restart(index: number): Promise<void> {
  kills += 1;
  await devices[index].kill();
  devices[index] = await startDevice(network, ACCOUNTS[index], devices[index].folder);
  await devices[index].do('resend');
}

/** Returns the chat as each device shows it, oldest message first. */
const readChats = () =>
  Promise.all(devices.map((device, index) => device.do('readChat', ids[otherAccount(index)])));

async function waitUntilNoneHas(...statuses: string[]): Promise<void> {
  const isWaiting = ({ status }: { status?: string }) => statuses.includes(status ?? '');
  const findWaiting = async () => {
    for (const device of devices) await device.do('resend');
    for (const device of devices) await device.do('poll');
    return (await readChats()).flat().filter(isWaiting);
  };
  await expect.poll(findWaiting, { timeout: 60_000, interval: 500 }).toEqual([]);
}

/**
 * Writes a message and deletes it for everyone while it may still be on its way. Returns the text if the
 * deletion has succeeded. Otherwise the message stays.
 */
async function writeAndDelete(writer: number): Promise<string[]> {
  const id = ids[otherAccount(writer)];
  const text = `regretted ${uuidV4()}`;
  await devices[writer].do('write', id, text);
  await sleepFor(random(500));
  return (await devices[writer].do('deleteForEveryone', id, text)) ? [text] : [];
}

test(
  'shows each message once and in the same order on all devices, or as failed until it is resent',
  async () => {
    letRequestsFail();
    let written = 0;
    const deleted: string[] = [];
    while (written < MESSAGES) {
      const writer = random(devices.length);
      const last = Math.min(written + 1 + random(MOST_AT_ONCE), MESSAGES);
      const calls = devices.map(device => device.do('poll'));
      while (written < last) {
        calls.push(devices[writer].do('write', ids[otherAccount(writer)], `${written++}`));
      }
      const hasOutage = random(ROUNDS_PER_OUTAGE) === 0;
      const endOutage = hasOutage && network.faults.add({ on: 'store', change: lie });
      const end = Promise.allSettled(calls);
      if (random(MESSAGES_PER_KILL) < calls.length) {
        await sleepFor(random(500));
        await restart(random(devices.length));
      }
      await end;
      deleted.push(...(await writeAndDelete(writer)));
      if (endOutage) {
        outages += 1;
        await sleepFor(1000);
        endOutage();
      }
    }
    network.faults.clear();
    await waitUntilNoneHas('sending');
    const failed = (await readChats()).flat().filter(({ status }) => status === 'error').length;
    if (process.env.CHAT_MESSAGES) console.log(`${written} written, ${failed} shown as failed`);
    expect(failed).toBeLessThan(MESSAGES / 5 + (kills + outages) * MOST_AT_ONCE);

    for (const [index, device] of devices.entries()) {
      await device.do('resendFailed', ids[otherAccount(index)]);
    }
    await waitUntilNoneHas('sending', 'error');
    let chats: string[][] = [];
    const compare = async () => {
      // Repeat these steps until all devices agree, because the copies for the author's other devices are
      // sent after the messages.
      for (const device of devices) await device.do('resend');
      for (const device of devices) await device.do('poll');
      chats = (await readChats()).map(chat => chat.map(({ text }) => text));
      for (const chat of chats) expect(chat).toEqual(chats[0]);
    };
    await vi.waitFor(compare, { timeout: 30_000, interval: 500 });
    expect(chats[0].filter(text => deleted.includes(text))).toEqual([]);
    expect(new Set(chats[0]).size).toBe(chats[0].length);
    // Each time an application is killed, it may lose messages that it has not stored yet.
    expect(chats[0].length).toBeGreaterThanOrEqual(written - kills * MOST_AT_ONCE);
  },
  120_000 + 2000 * MESSAGES,
);
