/**
 * Two people write to each other while a fifth of all requests fails, hangs or is answered with lies, and
 * their applications are killed at any time. CHAT_MESSAGES sets how many messages they write.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Fault } from '../../devnet/faults';
import { type Network, startNetwork } from '../../devnet/network';
import { sleepFor } from '../util/promise';
import { type Device, endDevices, startDevice } from './testing/start_device';

const MESSAGES = Number(process.env.CHAT_MESSAGES ?? 30);
const MOST_AT_ONCE = 10;
const MESSAGES_PER_KILL = 50;

let network: Network;
let devices: Device[];
let ids: string[];
let kills = 0;

beforeAll(async () => {
  network = await startNetwork();
  devices = await Promise.all([1, 2].map(number => startDevice(network, number)));
  ids = await Promise.all(devices.map(device => device.do('getAccountId')));
}, 60_000);
afterAll(async () => {
  await endDevices(devices);
  await network.stop();
});

const random = (count: number) => Math.floor(Math.random() * count);

/** Forgets the hash of what it stores, and garbles what it gives. */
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
  // each request passes three relays
  for (const way of ways) network.faults.add({ on: 'relay', when: () => random(60) === 0, ...way });
  for (const on of ['store', 'retrieve']) {
    network.faults.add({ on, when: () => random(20) === 0, change: lie });
  }
}

/** As when the power fails, and comes back. */
async function restart(index: number): Promise<void> {
  kills += 1;
  await devices[index].kill();
  devices[index] = await startDevice(network, index + 1, devices[index].folder);
  await devices[index].do('resend');
}

const readChats = () =>
  Promise.all(devices.map((device, index) => device.do('readChat', ids[1 - index])));

test(
  'each message is at the other side once and in order, or shown as failed',
  async () => {
    letRequestsFail();
    let written = 0;
    while (written < MESSAGES) {
      const writer = random(2);
      const last = Math.min(written + 1 + random(MOST_AT_ONCE), MESSAGES);
      const calls = [devices[0].do('poll'), devices[1].do('poll')];
      while (written < last)
        calls.push(devices[writer].do('write', ids[1 - writer], `${written++}`));
      const end = Promise.allSettled(calls);
      if (random(MESSAGES_PER_KILL) < calls.length) {
        await sleepFor(random(500));
        await restart(random(2));
      }
      await end;
    }
    network.faults.clear();
    for (const device of devices) await device.do('resend');
    await expect
      .poll(
        async () => {
          for (const device of devices) await device.do('poll');
          return (await readChats()).flat().filter(({ status }) => status === 'sending');
        },
        { timeout: 30_000, interval: 500 },
      )
      .toEqual([]);

    // the last ones may have left after the other side had asked
    for (const device of devices) await device.do('poll');
    const chats = await readChats();
    for (const [writer, chat] of chats.entries()) {
      const sent = chat.filter(({ direction }) => direction === 'outgoing');
      const arrived = chats[1 - writer].filter(({ direction }) => direction === 'incoming');
      const texts = new Set(arrived.map(({ text }) => text));
      // of a failed one nobody knows
      const expected = sent.filter(({ text, status }) => status !== 'error' || texts.has(text));
      expect(arrived.map(({ text }) => text)).toEqual(expected.map(({ text }) => text));
    }
    const all = chats.flat().filter(({ direction }) => direction === 'outgoing');
    const failed = all.filter(({ status }) => status === 'error').length;
    if (process.env.CHAT_MESSAGES) console.log(`${all.length} written, ${failed} shown as failed`);
    // a kill breaks off what was written just before
    expect(failed).toBeLessThan(MESSAGES / 5 + kills * MOST_AT_ONCE);
  },
  120_000 + 500 * MESSAGES,
);
