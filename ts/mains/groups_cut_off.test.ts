/**
 * Kills the application in the middle of an action in a group. After the next start, either all members must
 * see the result of the action, or none.
 *
 * The environment variable GROUP_CUTS chooses the moments. With "0,3", each action is killed once before its
 * first write to the database, and once after the third.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Network, startNetwork } from '../../devnet/network';
import { Random } from '../../zuvodizu/testing/random';
import type { GroupPubkeyType } from '../shared/pub_key';
import { sleepFor } from '../util/promise';
import { type GroupSight, isIn, lookAtGroup } from './testing/random_group_actions';
import { type Device, endDevices, startDevice, startNamedDevices } from './testing/start_device';

const random = new Random(Date.now());
const CUTS = (process.env.GROUP_CUTS ?? String(random.below(12))).split(',').map(Number);
/** How many actions are tested, chosen at random. All, if the environment variable GROUP_CUTS is set. */
const CHAINS_AT_ONCE = process.env.GROUP_CUTS ? 99 : 2;
/** How long the jobs of one action may take, in milliseconds. */
const MOST_WAIT = 120_000;
/** The account that each device belongs to. */
const OWNERS = { ada: 1, laptop: 1, ben: 2, cem: 3 };

type Name = keyof typeof OWNERS;

let network: Network;
let devices: Record<Name, Device>;
let ids: Record<Name, string>;
const names = Object.keys(OWNERS) as Name[];

beforeAll(async () => {
  network = await startNetwork();
  ({ devices, ids } = await startNamedDevices(network, OWNERS));
  // Ben and Cem write to Ada, so that they join her groups without having to accept.
  for (const name of ['ben', 'cem'] as const) await devices[name].do('write', ids.ada, 'Hello');
}, 120_000);
afterAll(async () => {
  await endDevices(Object.values(devices));
  await network.stop();
});

/**
 * Runs an action on a device. After `cut` database writes, kills the device and starts it again, unless the
 * action has ended before.
 */
async function cutOff(
  name: Name,
  cut: number,
  chain: string,
  act: (device: Device) => Promise<unknown>,
) {
  const device = devices[name];
  await device.do('dieAfterWrites', cut);
  try {
    await act(device);
    await waitForJobs(device, chain);
    await device.do('stayAlive');
  } catch (error) {
    expect(String(error)).toContain('the process has ended');
    devices[name] = await startDevice(network, OWNERS[name], device.folder);
    await devices[name].do('resend');
  }
}

async function waitForJobs(device: Device, chain: string): Promise<void> {
  const end = performance.now() + MOST_WAIT;
  while ((await device.do('countGroupJobs')) > 0) {
    if (performance.now() > end) throw new Error(`the jobs of "${chain}" do not end`);
    await sleepFor(100);
  }
}

async function lookAtAll(groupPk: GroupPubkeyType) {
  await Promise.allSettled(names.map(name => devices[name].do('push')));
  await Promise.allSettled(names.map(name => devices[name].do('poll')));
  const look = async (name: Name) => [name, await lookAtGroup(devices[name], groupPk)];
  return Object.fromEntries(await Promise.all(names.map(look))) as Record<Name, GroupSight | null>;
}

/**
 * Returns an empty list if all devices show the same group and all members have accepted their invitation.
 * Otherwise returns what differs, or who has not accepted.
 */
function findDifferences(sights: Record<Name, GroupSight | null>): string[] {
  const known = names.filter(name => isIn(sights[name]));
  const states = new Set(
    known.map(name => {
      const { name: title, timer, members } = sights[name] as GroupSight;
      return JSON.stringify({ title, timer, members });
    }),
  );
  if (states.size > 1) return [...states];
  const members = sights[known[0]]?.members ?? [];
  return [
    ...members.filter(member => !member.endsWith('_ACCEPTED')),
    ...names.filter(
      name => isIn(sights[name]) !== members.some(member => member.startsWith(ids[name])),
    ),
  ];
}

async function finishJobs() {
  const count = async () => {
    await Promise.allSettled(names.flatMap(name => [devices[name].do('push')]));
    await Promise.allSettled(names.flatMap(name => [devices[name].do('poll')]));
    return Promise.all(names.map(name => devices[name].do('countGroupJobs')));
  };
  await expect.poll(count, { timeout: 60_000, interval: 300 }).toEqual(names.map(() => 0));
}

async function waitForAgreement(groupPk: GroupPubkeyType, what: string) {
  await finishJobs();
  let sights = await lookAtAll(groupPk);
  await expect
    .poll(
      async () => {
        sights = await lookAtAll(groupPk);
        return findDifferences(sights);
      },
      { timeout: 60_000, interval: 300, message: what },
    )
    .toEqual([]);
  return sights;
}

const statusOf = (sight: GroupSight | null, name: Name) =>
  sight?.members.find(member => member.startsWith(ids[name]))?.split(' ')[1];

interface Chain {
  name: string;
  by: Name;
  act(device: Device, groupPk: GroupPubkeyType): Promise<unknown>;
  isDone(sight: GroupSight | null): boolean;
  /** The notice that the chat shows about the action. */
  notice?: () => string;
}

const INVITATION: Chain = {
  name: 'invite',
  by: 'ada',
  act: (device, groupPk) => device.do('changeMembers', groupPk, { add: [ids.cem] }),
  isDone: sight => statusOf(sight, 'cem') === 'INVITE_ACCEPTED',
  notice: () => `joined ${ids.cem}`,
};
const CHAINS: Chain[] = [
  {
    name: 'rename',
    by: 'ada',
    act: (device, groupPk) => device.do('renameGroup', groupPk, 'Band'),
    isDone: sight => sight?.name === 'Band',
    notice: () => 'name Band',
  },
  {
    name: 'timer',
    by: 'ada',
    act: (device, groupPk) => device.do('setGroupTimer', groupPk, 86_400),
    isDone: sight => sight?.timer === 86_400,
    notice: () => 'timer 86400',
  },
  {
    name: 'promote',
    by: 'ada',
    act: (device, groupPk) => device.do('promote', groupPk, ids.ben),
    isDone: sight => statusOf(sight, 'ben') === 'PROMOTION_ACCEPTED',
    notice: () => `promoted ${ids.ben}`,
  },
  {
    name: 'remove',
    by: 'ada',
    act: (device, groupPk) => device.do('changeMembers', groupPk, { remove: [ids.cem] }),
    isDone: sight => !statusOf(sight, 'cem'),
    notice: () => `kicked ${ids.cem}`,
  },
  {
    name: 'clear for everybody',
    by: 'ada',
    act: (device, groupPk) => device.do('clearGroup', groupPk),
    isDone: sight => sight?.messages.length === 0,
  },
  {
    name: 'leave',
    by: 'ben',
    act: (device, groupPk) => device.do('leaveGroup', groupPk),
    isDone: sight => !statusOf(sight, 'ben'),
  },
];

test.each(CUTS)(
  'if the application is killed after %i database writes of a group action, it takes effect for all members or for none',
  async cut => {
    const create = (device: Device) => device.do('createGroup', 'Choir', [ids.ben]);
    await cutOff('ada', cut, 'create', create);
    await finishJobs();
    if ((await devices.ada.do('listGroups')).length === 0) {
      for (const name of names) expect(await devices[name].do('listGroups'), name).toEqual([]);
      await create(devices.ada);
    }
    const [groupPk] = await devices.ada.do('listGroups');
    await waitForAgreement(groupPk, 'create');
    await devices.ben.do('writeToGroup', groupPk, 'La');

    const chosen = new Set(random.shuffle(CHAINS).slice(0, CHAINS_AT_ONCE));
    for (const chain of [INVITATION, ...CHAINS.filter(one => chosen.has(one))]) {
      const { name, by, act, isDone, notice } = chain;
      await cutOff(by, cut, name, device => act(device, groupPk));
      const sights = await waitForAgreement(groupPk, name);
      for (const one of names.filter(other => isIn(sights[other]))) {
        const isAnnounced = notice && sights[one]?.notices.includes(notice());
        if (isAnnounced) expect(isDone(sights[one]), `${name}, as ${one} reads it`).toBe(true);
      }
      if (isDone(sights.ada)) continue;
      await act(devices[by], groupPk);
      await waitForAgreement(groupPk, `${name} again`);
    }
    const destroy = (device: Device) => device.do('destroyGroup', groupPk);
    await cutOff('ada', cut, 'delete for everybody', destroy);
    const sights = await waitForAgreement(groupPk, 'delete for everybody');
    if (isIn(sights.ada)) await destroy(devices.ada);
  },
  600_000,
);
