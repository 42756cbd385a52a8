/**
 * Tests how two strangers who meet in a community get to know each other. Both have two devices. STORIES sets
 * the number of random stories, and STORY repeats the one with this number.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { type Network, startNetwork } from '../../devnet/network';
import { sleepFor } from '../util/promise';
import { type Device, endDevices, startDevice } from './testing/start_device';

const STORIES = Number(process.env.STORIES ?? 1);
const STEPS = 30;
const ACCEPTANCE = '(accepted us)';
vi.setConfig({ testTimeout: 60_000 + STORIES * 60_000 });

interface Person {
  name: string;
  account: number;
  devices: Device[];
  id: string;
  blindedId: string;
  isBlocking: boolean;
  /** Messages that may be missing on this person's devices. */
  excused: Set<string>;
}
type Chat = Awaited<ReturnType<typeof readChats>>[number];

let network: Network;
let lounge: string;
let accounts = 0;
const started: Device[] = [];

beforeAll(async () => {
  network = await startNetwork();
  lounge = `${network.communities.url.replace('http:', 'https:')}/lounge`;
});
afterEach(async () => {
  network.faults.clear();
  await endDevices(started.splice(0));
});
afterAll(() => network.stop());

async function startMember(account: number): Promise<Device> {
  const device = await startDevice(network, account);
  started.push(device);
  const { url, key } = network.communities;
  await device.do('joinCommunity', `${url}/lounge?public_key=${key}`);
  await device.do('acceptLetters');
  await device.do('tellWhatIsRead');
  return device;
}

/** Starts two devices of a new person, who writes a post in the lounge. */
async function meet(name: string): Promise<Person> {
  const account = ++accounts;
  const devices = await Promise.all([startMember(account), startMember(account)]);
  const readPosts = () => network.communities.rooms.recentPosts('lounge');
  const count = readPosts().length;
  await devices[0].do('writePost', lounge, `I am ${name}`);
  await expect.poll(() => readPosts().length).toBe(count + 1);
  const [{ vessa_id: blindedId }] = readPosts();
  const id = await devices[0].do('getAccountId');
  return { name, account, devices, id, blindedId, isBlocking: false, excused: new Set() };
}

/** Lets all devices exchange everything with the network. */
async function settle(people: Person[]): Promise<void> {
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
}

const readChats = async ({ devices }: Person) =>
  (await Promise.all(devices.map(device => device.do('readDirectChats')))).flat();

/** Sends a direct message in the community that the server refuses. */
async function failToWrite(device: Device, { blindedId }: Person, text: string): Promise<void> {
  const end = network.faults.add({ on: `POST /inbox/${blindedId}`, status: 403 });
  await device.do('writeToMember', lounge, blindedId, text);
  await expect.poll(() => device.do('readChat', blindedId)).toMatchObject([{ status: 'error' }]);
  end();
}

test('an answer from the account of a member joins the chats that we have with both, and the result can be deleted on all devices', async () => {
  const [amaka, hauwa] = [await meet('Amaka'), await meet('Hauwa')];
  await hauwa.devices[0].do('write', amaka.id, 'Are you Amaka?');
  await settle([amaka, hauwa]);
  await amaka.devices[0].do('writeToMember', lounge, hauwa.blindedId, 'I like your post');
  await settle([amaka, hauwa]);
  // Amaka can't know yet that both are one person.
  expect(await readChats(amaka)).toHaveLength(4);
  const [phone, laptop] = amaka.devices;
  // The laptop is off from now on.
  amaka.devices = [phone];
  await hauwa.devices[0].do('write', amaka.id, 'Thank you');
  await settle([amaka, hauwa]);
  const texts = ['Are you Amaka?', 'I like your post', 'Thank you'];
  const chat = { id: hauwa.id, isRequest: false, isWaiting: false, texts };
  expect(await readChats(amaka)).toMatchObject([chat]);

  // A deletion spares the messages of the last 5 seconds.
  await sleepFor(6000);
  await phone.do('remove', hauwa.id);
  await phone.do('push');
  amaka.devices = [phone, laptop, await startMember(amaka.account)];
  await settle([amaka]);
  expect(await readChats(amaka)).toEqual([]);
});

test('nobody learns the account of a member whose message has never left', async () => {
  const [amaka, bisi] = [await meet('Amaka'), await meet('Bisi')];
  const [phone] = bisi.devices;
  await failToWrite(phone, amaka, 'oops');
  await phone.do('deleteHere', amaka.blindedId, 'oops');
  await amaka.devices[0].do('writeToMember', lounge, bisi.blindedId, 'Hello');
  await settle([amaka, bisi]);
  expect(await readChats(bisi)).toMatchObject([
    { id: amaka.id, isRequest: true, texts: ['Hello'] },
    { id: amaka.id, isRequest: true, texts: ['Hello'] },
  ]);
  await phone.do('read', amaka.id);
  await sleepFor(500);
  await settle([amaka, bisi]);
  for (const device of amaka.devices) {
    expect(await device.do('getKnownAccount', bisi.blindedId)).toBeUndefined();
  }
});

/** One step of a random story: `me` does something on `device`. */
interface Turn {
  me: Person;
  other: Person;
  device: Device;
  chats: Chat[];
  /** A random chat of this device, if there is any. */
  chat: Chat | undefined;
  /** Returns the text of a new message. */
  compose(): string;
  /** Call it before messages are deleted or refused: they may be missing from now on. */
  excuse(): Promise<void>;
}

const actions: Record<string, (turn: Turn) => unknown> = {
  letter: ({ device, other, compose }) =>
    device.do('writeToMember', lounge, other.blindedId, compose()),
  async failingLetter(turn) {
    const end = network.faults.add({ on: `POST /inbox/${turn.other.blindedId}`, status: 403 });
    await actions.letter(turn);
    await sleepFor(300);
    end();
  },
  answer: ({ device, chat, compose }) => chat && device.do('write', chat.id, compose()),
  read: ({ device, chat }) => chat && device.do('read', chat.id),
  accept: ({ device, chat }) => chat?.isRequest && device.do('accept', chat.id),
  async decline({ device, chat, excuse }) {
    if (!chat?.isRequest) return;
    await excuse();
    await device.do('decline', chat.id);
  },
  async remove({ device, chat, excuse, other }) {
    if (!chat) return;
    await excuse();
    await device.do(chat.id === other.id ? 'remove' : 'removeChat', chat.id);
  },
  async block({ device, chats, excuse, me, other }) {
    if (chats.every(({ id }) => id !== other.id)) return;
    me.isBlocking = true;
    await excuse();
    await device.do('block', other.id, true);
  },
  async resend({ device, chats }) {
    await device.do('resend');
    for (const { id } of chats) await device.do('resendFailed', id);
  },
  async restart({ me, device }) {
    await device.kill();
    const again = await startDevice(network, me.account, device.folder);
    started.push(again);
    me.devices[me.devices.indexOf(device)] = again;
    await again.do('startCommunities');
  },
  poll: ({ device }) => device.do('poll'),
  pollCommunities: ({ device }) => device.do('pollCommunities'),
  push: ({ device }) => device.do('push'),
};

/** Returns a function that picks random values. The same seed leads to the same choices. */
function makePick(seed: number) {
  let state = seed;
  return <T>(values: readonly T[]): T => {
    state = (state * 48_271) % 2_147_483_647;
    return values[state % values.length];
  };
}

async function excuse(me: Person, other: Person, written: string[]): Promise<void> {
  for (const text of written) me.excused.add(text);
  for (const { unsent } of await readChats(me)) for (const text of unsent) other.excused.add(text);
  // Our configuration stores the time of a deletion in seconds.
  await sleepFor(1100);
}

/** Does random things on all devices, and then lets both people write to each other. */
async function tell(people: Person[], seed: number, log: string[]): Promise<string[]> {
  const pick = makePick(seed);
  const written: string[] = [];
  for (let step = 0; step < STEPS; step++) {
    const me = pick(people);
    const other = people.find(person => person !== me)!;
    const device = pick(me.devices);
    const chats = await device.do('readDirectChats');
    const action = pick(Object.keys(actions));
    log.push(`${me.name}, device ${me.devices.indexOf(device)}: ${action}`);
    const compose = () => {
      written.push(`${written.length}`);
      log.push(`  writes ${written.at(-1)}`);
      // Another device of the blocker may still write.
      for (const one of people) if (one.isBlocking) one.excused.add(written.at(-1)!);
      return written.at(-1)!;
    };
    const chat = chats.length > 0 ? pick(chats) : undefined;
    const turn = { me, other, device, chats, chat, compose };
    await actions[action]({ ...turn, excuse: () => excuse(me, other, written) });
  }
  for (const me of people) {
    const other = people.find(person => person !== me)!;
    if (me.isBlocking) await excuse(me, other, written);
    for (const device of me.devices) await device.do('block', other.id, false);
  }
  await settle(people);
  for (const { devices } of people) {
    for (const device of devices) {
      await actions.resend({ device, chats: await device.do('readDirectChats') } as Turn);
    }
  }
  for (const writer of [0, 1, 0]) {
    await settle(people);
    const [device] = people[writer].devices;
    const [chat] = await device.do('readDirectChats');
    written.push(`${written.length}`);
    if (chat) await device.do('write', chat.id, written.at(-1)!);
    else await device.do('writeToMember', lounge, people[1 - writer].blindedId, written.at(-1)!);
  }
  await settle(people);
  return written;
}

test.runIf(process.env.STORIES)(
  'after random letters, answers, refusals, deletions, failures and restarts, everybody has one chat with each message once',
  async () => {
    const first = Number(process.env.STORY ?? Math.floor(Math.random() * 1e9));
    for (let seed = first; seed < first + STORIES; seed++) {
      const people = [await meet('Amaka'), await meet('Bisi')];
      const log: string[] = [];
      const written = await tell(people, seed, log);
      for (const [index, { name, devices, excused }] of people.entries()) {
        for (const device of devices) {
          const chats = await device.do('readDirectChats');
          const story = [`STORY=${seed}: ${name}, device ${devices.indexOf(device)}`, ...log].join(
            '\n',
          );
          const chat = { id: people[1 - index].id, isRequest: false, isWaiting: false, unsent: [] };
          expect.soft(chats, story).toEqual([{ ...chat, texts: expect.anything() }]);
          const texts = chats.flatMap(one => one.texts).filter(text => text !== ACCEPTANCE);
          expect.soft(new Set(texts).size, `${story}\n${texts}`).toBe(texts.length);
          const missing = written.filter(text => !texts.includes(text) && !excused.has(text));
          expect.soft(missing, `${story}\n${texts}`).toEqual([]);
        }
      }
      await endDevices(started.splice(0));
    }
  },
);
