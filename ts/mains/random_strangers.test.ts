/**
 * Two strangers who meet in a community do random things on two devices each. STORIES sets the number of
 * stories, and STORY the number of the first one.
 */
import { expect, test, vi } from 'vitest';
import { Random } from '../../zuvodizu/testing/random';
import { sleepFor } from '../util/promise';
import { share } from '../util/testing/share';
import type { Device } from './testing/start_device';
import { readChats, type Stranger, startMeeting } from './testing/strangers';

const STORIES = Number(process.env.STORIES ?? 1);
const STEPS = 30;
/** Our configuration stores the time of a deletion in seconds. So don't write in the same second. */
const DATE_PRECISION = 1100;
const ACCEPTANCE = '(accepted us)';
vi.setConfig({ testTimeout: 60_000 + STORIES * 60_000 });

const meeting = share(startMeeting, 'end');

interface Writer extends Stranger {
  isBlocking: boolean;
  /** Messages that may be missing on this person's devices. */
  excused: Set<string>;
}
type Chat = Awaited<ReturnType<typeof readChats>>[number];

const join = async (name: string): Promise<Writer> => ({
  ...(await meeting.join(name)),
  isBlocking: false,
  excused: new Set(),
});

/** One step of a random story: `me` does something on `device`. */
interface Turn {
  me: Writer;
  other: Writer;
  device: Device;
  chats: Chat[];
  /** A random chat of this device, if there is any. */
  chat: Chat | undefined;
  /** A random number from 0 to 19. */
  dice: number;
  /** Returns the text of a new message. */
  compose(): string;
  /** Call it before messages are deleted or refused: they may be missing from now on. */
  excuse(): Promise<void>;
}

const actions: Record<string, (turn: Turn) => unknown> = {
  /** Writes to the other's account, which is also known from outside the community. */
  request: ({ device, other, compose }) => device.do('write', other.id, compose()),
  letter: ({ device, other, compose }) =>
    device.do('writeToMember', meeting.lounge, other.blindedId, compose()),
  async failingLetter(turn) {
    const end = meeting.network.faults.add({
      on: `POST /inbox/${turn.other.blindedId}`,
      status: 403,
    });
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
  restart: ({ me, device }) => meeting.restart(me, device),
  /** Kills the application while it receives messages. */
  async crash(turn) {
    await turn.device.do('dieAfterWrites', turn.dice);
    await turn.device.do('pollCommunities').catch(() => {});
    await turn.device.do('poll').catch(() => {});
    await actions.restart(turn);
  },
  poll: ({ device }) => device.do('poll'),
  pollCommunities: ({ device }) => device.do('pollCommunities'),
  push: ({ device }) => device.do('push'),
};

async function excuse(me: Writer, other: Writer, written: string[]): Promise<void> {
  for (const text of written) me.excused.add(text);
  for (const { unsent } of await readChats(me)) for (const text of unsent) other.excused.add(text);
}

/** Does random things on all devices, and then lets both people talk. Returns all their messages. */
async function playStory(people: Writer[], seed: number, log: string[]): Promise<string[]> {
  const random = new Random(seed);
  const written: string[] = [];
  for (let step = 0; step < STEPS; step++) {
    const me = random.pick(people);
    const other = people.find(person => person !== me)!;
    const device = random.pick(me.devices);
    const chats = await device.do('readDirectChats');
    const action = random.pick(Object.keys(actions));
    log.push(`${me.name}, device ${me.devices.indexOf(device)}: ${action}`);
    const compose = () => {
      written.push(`${written.length}`);
      log.push(`  writes ${written.at(-1)}`);
      // Another device of the blocker may still write.
      for (const one of people) if (one.isBlocking) one.excused.add(written.at(-1)!);
      return written.at(-1)!;
    };
    const chat = chats.length > 0 ? random.pick(chats) : undefined;
    const turn = { me, other, device, chats, chat, compose, dice: random.below(20) };
    let hasDeleted = false;
    await actions[action]({
      ...turn,
      excuse() {
        hasDeleted = true;
        return excuse(me, other, written);
      },
    });
    if (hasDeleted) await sleepFor(DATE_PRECISION);
  }
  for (const me of people) {
    const other = people.find(person => person !== me)!;
    if (me.isBlocking) await excuse(me, other, written);
    for (const device of me.devices) await device.do('block', other.id, false);
  }
  await sleepFor(DATE_PRECISION);
  await meeting.settle(people);
  for (const device of people.flatMap(({ devices }) => devices)) {
    await actions.resend({ device, chats: await device.do('readDirectChats') } as Turn);
  }
  await meeting.settle(people);
  return [...written, ...(await talk(people))];
}

/** Lets both write in the chat that they have, or begin a new one. Returns their messages. */
async function talk([amaka, bisi]: Writer[]): Promise<string[]> {
  const texts = ['How are you?', 'Fine', 'Good'];
  for (const [index, text] of texts.entries()) {
    const [me, other] = index === 1 ? [bisi, amaka] : [amaka, bisi];
    const [device] = me.devices;
    const [chat] = await device.do('readDirectChats');
    if (chat) await device.do('write', chat.id, text);
    else await device.do('writeToMember', meeting.lounge, other.blindedId, text);
    await meeting.settle([amaka, bisi]);
  }
  return texts;
}

test('after random messages, refusals, deletions, failures and restarts, each person has one chat, which contains each message once', async () => {
  const first = Number(process.env.STORY ?? 5);
  for (let seed = first; seed < first + STORIES; seed++) {
    const people = [await join('Amaka'), await join('Bisi')];
    const log: string[] = [];
    const written = await playStory(people, seed, log);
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
    await meeting.endDevices();
  }
});
