/**
 * Four people change a group in random order and write to it. Two of them have two devices. Meanwhile a fifth
 * of the nodes fails, devices are offline for some time and applications are killed.
 *
 * GROUP_STEPS sets the number of actions. GROUP_SEEDS lists the seeds of the random orders.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Network, startNetwork } from '../../devnet/network';
import { Random } from '../../zuvodizu/testing/random';
import type { GroupPubkeyType } from '../shared/pub_key';
import { sleepFor } from '../util/promise';
import { GroupReaders } from './testing/group_readers';
import {
  type GroupSight,
  isIn,
  lookAtGroup,
  readStatuses,
  startRandomAction,
} from './testing/random_group_actions';
import { type Device, endDevices, startDevice } from './testing/start_device';

/**
 * Each action also adds 15 seconds to the time limit: 12 actions give 150 + 180 = 330 seconds.
 */
const STEPS = Number(process.env.GROUP_STEPS ?? 12);
/**
 * Each seed becomes a test of its own: "3,8" runs two, one after the other.
 */
const SEEDS = (process.env.GROUP_SEEDS ?? '9').split(',').map(Number);
/** The account of each device. The first one creates the group. */
const OWNERS = [1, 1, 2, 2, 3, 4];

let network: Network;
/**
 * `devices`, `ids` and `OWNERS` share their indexes. Two devices of one account have equal entries
 * in `ids`, which is why lists of people are passed through a `Set`.
 */
let devices: Device[];
let ids: string[];
let groupPk: GroupPubkeyType;
let readers: GroupReaders;

beforeAll(async () => {
  network = await startNetwork();
  devices = await Promise.all(OWNERS.map(owner => startDevice(network, owner)));
  ids = await Promise.all(devices.map(device => device.do('getAccountId')));
  // Two of the three others write to the group's creator, so they join as soon as they are invited. The third
  // has to accept the invitation.
  for (const index of [2, 4]) await devices[index].do('write', ids[0], 'Hello');
}, 120_000);
afterAll(async () => {
  await endDevices(devices);
  await network.stop();
});

/**
 * Prints the actions only if seeds were given explicitly, as when a certain order is run again.
 */
const say = (...words: unknown[]) => process.env.GROUP_SEEDS && console.log(...words);
const lookAtAll = () => Promise.all(devices.map(device => lookAtGroup(device, groupPk)));
/**
 * Indexes of the devices that are offline. Change it only together with the device's real state,
 * because synchronising, answering and the record of readers rely on it.
 */
const offline = new Set<number>();

/** Lets all devices that are online push their account's configuration, and then poll. */
async function syncAll(): Promise<void> {
  const online = devices.filter((_, index) => !offline.has(index));
  // All pushes end before the first poll starts, so each device can fetch what the others uploaded
  // in this round. Failures are ignored, since the callers check the result later.
  await Promise.allSettled(online.map(device => device.do('push')));
  await Promise.allSettled(online.map(device => device.do('poll')));
}

async function restart(index: number): Promise<void> {
  // The new process counts as online, even if the killed one was offline.
  noteOnline(index);
  await devices[index].kill();
  devices[index] = await startDevice(network, OWNERS[index], devices[index].folder);
  await devices[index].do('resend');
}

/** Accepts all open invitations. With `random`, declines some of them. */
async function answerInvitations(random?: Random): Promise<void> {
  for (const [index, sight] of (await lookAtAll()).entries()) {
    if (!sight || sight.isApproved || sight.isKicked || offline.has(index)) continue;
    const answer = random?.chance(0.2) ? 'decline' : 'accept';
    say(`device ${index} answers: ${answer}`);
    // Ignore errors, because an admin may be removing the member at this moment.
    await Promise.allSettled([devices[index].do(answer, groupPk), devices[index].do('poll')]);
  }
}

/**
 * Tells `readers` that a person is back only when none of their devices is offline. If devices 0
 * and 1 are both offline, the return of 0 is not reported, but the return of 1 is. The index must
 * be deleted first, or the device would count as its own offline sibling.
 */
function noteOnline(index: number): void {
  offline.delete(index);
  const isOtherDeviceOffline = [...offline].some(other => ids[other] === ids[index]);
  if (!isOtherDeviceOffline) readers.noteOnline(ids[index]);
}

async function setOnline(index: number, isOnline: boolean): Promise<void> {
  say(`device ${index} is ${isOnline ? 'online' : 'offline'}`);
  if (isOnline) noteOnline(index);
  else offline.add(index);
  await devices[index].do('setOnline', isOnline);
}

async function actAtRandom(random: Random): Promise<void> {
  let unfinished: Array<Promise<unknown>> = [];
  for (let step = 0; step < STEPS; step++) {
    const index = random.below(devices.length);
    const device = devices[index];
    const sight = await lookAtGroup(device, groupPk);
    // A device that is outside the group, or does not know its members yet, skips the action. It
    // can still be killed or switched offline below.
    if (isIn(sight) && sight.members.length > 0) {
      const people = [...new Set(ids)];
      const isOnline = !offline.has(index);
      const actor = { device, us: ids[index], people, groupPk, readers, isOnline };
      const { name, end } = startRandomAction(random, sight, actor);
      say(`${step}: device ${index}: ${name}`);
      // Actions are collected instead of awaited, so that they overlap. Their errors are only
      // logged, because a kill or a lost connection may well interrupt them, and `Promise.all`
      // must not fail for that.
      unfinished.push(end.catch(error => say(`${name} failed:`, error)));
    }
    if (random.chance(0.2)) {
      await sleepFor(random.below(2500));
      say(`kill ${index}`);
      // This is the device that has just acted, so the kill can hit its action halfway.
      await restart(index);
    }
    if (random.chance(0.15)) {
      const chosen = random.below(devices.length);
      await setOnline(chosen, offline.has(chosen));
    }
    // In two of five steps, the next action starts while earlier ones are still running.
    if (random.chance(0.4)) continue;
    await Promise.all(unfinished);
    unfinished = [];
    if (random.chance(0.6)) await syncAll();
    if (random.chance(0.3)) await answerInvitations(random);
    // Devices may differ at this point, but a message must not even briefly be visible to somebody
    // it was not meant for.
    expect(findLeaks(await lookAtAll())).toEqual([]);
  }
  // The devices go online before the remaining actions are awaited, since some of these may be
  // waiting for the network. `setOnline` removes the current index from the set, which its
  // iteration permits.
  for (const index of offline) await setOnline(index, true);
  await Promise.all(unfinished);
}

/**
 * A text that `readers` does not know counts as a leak, too.
 */
const findLeaks = (sights: Array<GroupSight | null>) =>
  sights.flatMap((sight, index) =>
    (sight?.messages ?? [])
      .filter(text => !readers.messages.get(text)?.allowed.has(ids[index]))
      .map(text => `device ${index} reads "${text}"`),
  );

/**
 * Compares all devices with the first one, which belongs to the group's creator. An empty result
 * means that they agree, that no invitation or promotion is pending, and that nothing has leaked.
 */
function findDifferences(sights: Array<GroupSight | null>): string[] {
  const [reference] = sights;
  if (!reference) return ['the group is gone'];
  const statuses = readStatuses(reference);
  const differences = reference.members.filter(member => !member.endsWith('_ACCEPTED'));
  for (const [index, sight] of sights.entries()) {
    if (isIn(sight) !== statuses.has(ids[index])) {
      differences.push(`device ${index} is ${isIn(sight) ? 'in' : 'out'}`);
    } else if (isIn(sight)) {
      const describe = ({ name, picture, timer, members }: GroupSight) =>
        JSON.stringify({ name, picture, timer, members });
      if (describe(sight) !== describe(reference)) differences.push(`${index}: ${describe(sight)}`);
    }
  }
  for (const [text, { expected }] of readers.messages) {
    const members = [...sights.keys()].filter(i => statuses.has(ids[i]) && expected.has(ids[i]));
    const lacking = members.filter(i => !sights[i]?.messages.includes(text));
    // A message that is missing everywhere is accepted, as its author may have been killed before
    // sending it. Missing on one of four devices is a difference, on four of four it is not.
    if (lacking.length > 0 && lacking.length < members.length) {
      differences.push(`"${text}" is missing on ${lacking}`);
    }
  }
  return [...differences, ...findLeaks(sights)];
}

test.each(SEEDS)(
  'all devices show the same group in the end, and nobody reads messages that were not for them (seed %i)',
  async seed => {
    const random = new Random(seed);
    readers = new GroupReaders();
    groupPk = await devices[0].do('createGroup', 'Choir', [...new Set(ids.slice(2))]);
    await syncAll();
    await answerInvitations();
    // `slice` rounds the end down: of 12 nodes, 2 fail.
    const failing = random.shuffle(network.nodes).slice(0, network.nodes.length / 5);
    for (const { key } of failing) network.faults.add({ at: key, refuse: true });
    await actAtRandom(random);

    network.faults.clear();
    for (const device of devices) await device.do('resend');
    // Repeat unanswered invitations, as an admin would do in the list of members.
    await devices[0].do('inviteAgain', groupPk);
    await expect
      .poll(
        async () => {
          await syncAll();
          await answerInvitations();
          return findDifferences(await lookAtAll());
        },
        { timeout: 90_000, interval: 500 },
      )
      .toEqual([]);
    await devices[0].do('destroyGroup', groupPk);
    await expect
      .poll(
        async () => {
          // Invitations are not answered any more. Each device only has to learn that the group is
          // gone.
          await syncAll();
          return (await lookAtAll()).filter(isIn);
        },
        { timeout: 30_000 },
      )
      .toEqual([]);
  },
  150_000 + 15_000 * STEPS,
);
