/**
 * Conflicting changes of a group: made by several admins, by two devices of a member, or while a device was
 * offline.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Network, startNetwork } from '../../devnet/network';
import type { GroupPubkeyType } from '../shared/pub_key';
import { sleepFor } from '../util/promise';
import type { Actions } from './testing/device';
import { type Device, endDevices, startDevice, startNamedDevices } from './testing/start_device';

/**
 * "ada" and "laptop" are two devices of one account, so Ada appears once in lists of members.
 */
const OWNERS = { ada: 1, laptop: 1, ben: 2, cem: 3, dan: 4 };
type Name = keyof typeof OWNERS;
type Sight = NonNullable<Awaited<ReturnType<Actions['lookAtGroup']>>>;
const [ADMIN, MEMBER] = ['PROMOTION_ACCEPTED', 'INVITE_ACCEPTED'];

let network: Network;
let devices: Record<Name, Device>;
let ids: Record<Name, string>;
/**
 * Tests that don't create a group continue with the one from the test before, including its
 * members, names and messages. Changing how a test ends can therefore break the next one.
 */
let groupPk: GroupPubkeyType;

beforeAll(async () => {
  network = await startNetwork();
  ({ devices, ids } = await startNamedDevices(network, OWNERS));
}, 120_000);
afterAll(async () => {
  await endDevices(Object.values(devices));
  await network.stop();
});

/**
 * Sorted, so that the order in which a test names the members does not matter.
 */
const list = (members: Partial<Record<Name, string>>) =>
  Object.entries(members)
    .map(([name, status]) => `${ids[name as Name]} ${status}`)
    .sort();

/**
 * Lets these devices upload their changes and poll, again and again, until all of them show the group as
 * `sight` describes it.
 */
async function waitFor(who: Name[], sight: Partial<Sight> | null) {
  await expect
    .poll(
      async () => {
        // All pushes end before the polls begin, so one round can carry a change from any of these
        // devices to the others. A device that is not in `who` is not told to poll, which tests
        // use to keep it uninformed.
        await Promise.all(who.map(name => devices[name].do('push')));
        await Promise.all(who.map(name => devices[name].do('poll')));
        return Promise.all(who.map(name => devices[name].do('lookAtGroup', groupPk)));
      },
      { timeout: 30_000, interval: 300 },
    )
    .toMatchObject(who.map(() => sight));
}

async function accept(name: Name, members: Partial<Record<Name, string>>): Promise<void> {
  // The acceptance runs while `waitFor` lets Ben and the new member exchange their changes. It is
  // awaited at the end, so that its errors still fail the test.
  const acceptance = devices[name].do('accept', groupPk);
  await waitFor(['ben', name], { members: list(members) });
  await acceptance;
}

test.each(['accepts', 'declines'])(
  'a member stays in the group if one device accepts the invitation and another one declines it (first: %s)',
  async first => {
    groupPk = await devices.ben.do('createGroup', 'Choir', [ids.ada]);
    await waitFor(['ada', 'laptop'], { isApproved: false });
    // A function, because it must run either before or after the laptop declines. It does not poll
    // with the laptop, which therefore declines without having been told to fetch the acceptance.
    const acceptance = () => accept('ada', { ben: ADMIN, ada: MEMBER });
    if (first === 'accepts') await acceptance();
    await devices.laptop.do('decline', groupPk);
    if (first === 'declines') await acceptance();
    await waitFor(['ada', 'laptop', 'ben'], {
      isApproved: true,
      members: list({ ben: ADMIN, ada: MEMBER }),
    });
  },
  120_000,
);

test('when an admin renames a group, the other admin and people who are invited later see the new name', async () => {
  await devices.ben.do('promote', groupPk, ids.ada);
  await waitFor(['ada', 'ben'], { members: list({ ada: ADMIN, ben: ADMIN }) });
  await devices.ben.do('renameGroup', groupPk, 'Band');
  await waitFor(['ada'], { name: 'Band' });
  await devices.ada.do('changeMembers', groupPk, { add: [ids.cem] });
  // Ada sends this invitation, but Ben chose the name. Cem sees it only if Ada's device passes on
  // the other admin's change.
  await waitFor(['cem'], { name: 'Band', isApproved: false });
  await accept('cem', { ada: ADMIN, ben: ADMIN, cem: MEMBER });
  await devices.ada.do('renameGroup', groupPk, 'Choir');
  await waitFor(['ben'], {
    name: 'Choir',
    notices: expect.arrayContaining(['name Band', 'name Choir']),
  });
}, 120_000);

test('new members can read a message whose sending was interrupted before they joined', async () => {
  await devices.ben.do('changeMembers', groupPk, { remove: [ids.cem] });
  await waitFor(['cem'], { isKicked: true });
  await waitFor(['ada'], { members: list({ ada: ADMIN, ben: ADMIN }) });
  let isBeingSent = false;
  // Called when a matching request arrives. It records that moment, and returns true so that the
  // fault applies.
  const when = () => {
    isBeingSent = true;
    return true;
  };
  const answer = network.faults.hold({ on: 'store', when });
  await devices.ada.do('writeToGroup', groupPk, 'La');
  // Without this, the kill could come before the message is on its way, and nothing would be
  // interrupted.
  await expect.poll(() => isBeingSent).toBe(true);
  await devices.ada.kill();
  // The answer is released only after the kill, so the process that sent the message never learns
  // whether it was stored.
  answer();
  await devices.ben.do('changeMembers', groupPk, { add: [ids.cem] });
  await waitFor(['cem'], { isApproved: false });
  await accept('cem', { ada: ADMIN, ben: ADMIN, cem: MEMBER });
  devices.ada = await startDevice(network, OWNERS.ada, devices.ada.folder);
  await devices.ada.do('resend');
  // The list must match exactly. A message that was sent again must therefore not appear twice.
  await waitFor(['ada', 'ben', 'cem'], { messages: ['La'] });
}, 120_000);

test('a message that waited for the network reaches all members, although its author was removed and invited again', async () => {
  await devices.cem.do('setOnline', false);
  await devices.cem.do('writeToGroup', groupPk, 'Hum');
  await devices.ben.do('changeMembers', groupPk, { removeWithMessages: [ids.cem] });
  await waitFor(['ben'], { members: list({ ada: ADMIN, ben: ADMIN }) });
  await devices.ben.do('changeMembers', groupPk, { add: [ids.cem] });
  // Waits until Ben's removal and new invitation are complete. Cem's message is then sent after
  // both.
  await expect.poll(() => devices.ben.do('countGroupJobs'), { timeout: 30_000 }).toBe(0);
  await devices.cem.do('setOnline', true);
  // Ben's own list must be complete: the deletion has neither caught the late "Hum" nor Ada's
  // "La".
  await waitFor(['ben'], { messages: ['Hum', 'La'] });
  // Ada's devices get this message together with the request to delete Cem's earlier messages. They must
  // delete only the earlier ones.
  await waitFor(['ada', 'laptop', 'cem'], {
    messages: expect.arrayContaining(['Hum']),
    members: list({ ada: ADMIN, ben: ADMIN, cem: MEMBER }),
  });
}, 120_000);

test('a promotion that is sent late gives no rights to a person who was removed from the group before', async () => {
  await devices.ada.do('setOnline', false);
  // Ada is offline, so the promotion has to wait while Ben removes the same person.
  await devices.ada.do('promote', groupPk, ids.cem);
  await devices.ben.do('changeMembers', groupPk, { remove: [ids.cem] });
  await waitFor(['cem'], { isKicked: true });
  await waitFor(['ben'], { members: list({ ada: ADMIN, ben: ADMIN }) });
  await devices.ada.do('wakeUp');
  await devices.ada.do('setOnline', true);
  // Once no jobs are left, the promotion has had its chance to take effect. Without this wait, the
  // checks below could pass before it was even sent.
  await expect.poll(() => devices.ada.do('countGroupJobs'), { timeout: 30_000 }).toBe(0);
  await waitFor(['ada', 'ben'], { members: list({ ada: ADMIN, ben: ADMIN }) });
  await waitFor(['cem'], { isKicked: true, isAdmin: false });
}, 120_000);

test('a removed member learns of the removal even if another admin changes the key of the group meanwhile', async () => {
  await devices.ben.do('changeMembers', groupPk, { add: [ids.cem] });
  await waitFor(['cem'], { isKicked: false, isApproved: false });
  await accept('cem', { ada: ADMIN, ben: ADMIN, cem: MEMBER });
  // Ada must know Cem as a member, since her next change has to include him when the key is
  // replaced.
  await waitFor(['ada'], { members: list({ ada: ADMIN, ben: ADMIN, cem: MEMBER }) });
  let isBeingRemoved = false;
  const when = () => {
    isBeingRemoved = true;
    return true;
  };
  // Holds only the first such request, so that Ben's removal stays half finished while Ada changes
  // the group.
  const release = network.faults.hold({ on: 'revoke_subaccount', when, times: 1 });
  const removal = devices.ben.do('changeMembers', groupPk, { remove: [ids.cem] });
  await expect.poll(() => isBeingRemoved, { timeout: 10_000 }).toBe(true);
  // Ada does not know of the removal yet, so Cem gets the new key, too.
  await devices.ada.do('changeMembers', groupPk, { add: [ids.dan] });
  release();
  await removal;
  await devices.cem.do('poll');
  await waitFor(['cem'], { isKicked: true });
  // Dan never answers his invitation, so this status also appears in the following tests.
  await waitFor(['ada', 'ben'], { members: list({ ada: ADMIN, ben: ADMIN, dan: 'INVITE_SENT' }) });
}, 120_000);

test('a person who is invited by one admin while another one removes them does not stay in the group', async () => {
  await devices.ben.do('changeMembers', groupPk, { add: [ids.cem] });
  await expect.poll(() => devices.ben.do('countGroupJobs'), { timeout: 30_000 }).toBe(0);
  let isBeingAdded = false;
  const when = () => {
    isBeingAdded = true;
    return true;
  };
  // Holds Ada's addition at the step that lets Cem in again, so that Ben's whole removal can
  // overtake it.
  const release = network.faults.hold({ on: 'unrevoke_subaccount', when, times: 1 });
  const addition = devices.ada.do('changeMembers', groupPk, { add: [ids.cem] });
  await expect.poll(() => isBeingAdded).toBe(true);
  await devices.ben.do('changeMembers', groupPk, { remove: [ids.cem] });
  // The removal must be complete before the held request is released. Only then does the addition
  // arrive last, which is the order under test.
  await expect.poll(() => devices.ben.do('countGroupJobs'), { timeout: 30_000 }).toBe(0);
  release();
  await addition;
  // Ada does not know of the removal yet, so Cem gets this new key, too.
  await devices.ada.do('changeMembers', groupPk, { add: [ids.dan] });
  await devices.cem.do('poll');
  // Cem accepts an invitation that no longer counts. The call is awaited only after he has been
  // removed, as it may still be running until then.
  const acceptance = devices.cem.do('accept', groupPk);
  await waitFor(['ada', 'ben'], { members: list({ ada: ADMIN, ben: ADMIN, dan: 'INVITE_SENT' }) });
  await waitFor(['cem'], { isKicked: true });
  await acceptance;
}, 120_000);

test('the last admin cannot leave a group, even if the other admin left just before', async () => {
  // This name and Ben's departure are what the laptop has to show in the next test.
  await devices.ben.do('renameGroup', groupPk, 'Trio');
  await devices.ben.do('leaveGroup', groupPk);
  // Ada's device is not told to poll after Ben has left, so it must not rely on her last view, in
  // which he is still an admin.
  await expect(devices.ada.do('leaveGroup', groupPk)).rejects.toThrow('last admin');
}, 60_000);

test('a device that was off shows what an admin changed before they left', async () => {
  await waitFor(['ada'], { members: list({ ada: ADMIN, dan: 'INVITE_SENT' }) });
  // The laptop was last told to poll in the test with "Hum", so it has to catch up on all changes
  // since then at once.
  await waitFor(['laptop'], {
    members: list({ ada: ADMIN, dan: 'INVITE_SENT' }),
    notices: expect.arrayContaining(['name Trio', `left ${ids.ben}`]),
  });
}, 60_000);

test.each(['is being sent', 'waits for the network'])(
  'a new member can read what the admin writes while the invitation %s',
  async state => {
    const isOffline = state === 'waits for the network';
    groupPk = await devices.ben.do('createGroup', 'Choir', []);
    await devices.ben.do('poll');
    await devices.ben.do('setOnline', !isOffline);
    // Offline, no request will arrive, so the flag starts as true and the wait below ends
    // immediately.
    let isBeingSent = isOffline;
    const when = () => {
      isBeingSent = true;
      return true;
    };
    const endDelay = network.faults.add({ on: 'store', when, delayMs: 1000 });
    const invitation = devices.ben.do('changeMembers', groupPk, { add: [ids.cem] });
    await expect.poll(() => isBeingSent).toBe(true);
    // Offline, the invitation is queued completely before the message is written. Online, it is
    // still being sent at that moment, because each store request takes a second longer.
    if (isOffline) await invitation;
    await devices.ben.do('writeToGroup', groupPk, 'Welcome');
    await devices.ben.do('setOnline', true);
    await invitation;
    endDelay();
    await waitFor(['cem'], { isApproved: false });
    const acceptance = devices.cem.do('accept', groupPk);
    await waitFor(['cem'], { messages: ['Welcome'] });
    await acceptance;
  },
  120_000,
);

test('a person who was removed cannot read what the admin writes right after that', async () => {
  groupPk = await devices.ben.do('createGroup', 'Choir', [ids.cem]);
  await waitFor(['cem'], { isApproved: false });
  await accept('cem', { ben: ADMIN, cem: MEMBER });
  await devices.ben.do('changeMembers', groupPk, { remove: [ids.cem] });
  await devices.ben.do('writeToGroup', groupPk, 'Cem sings too loudly');
  const read: string[] = [];
  // Collects the messages of every look, not just the last one, so that a text which is visible
  // only for a moment is noticed as well.
  const isKicked = async () => {
    await devices.cem.do('poll');
    const sight = await devices.cem.do('lookAtGroup', groupPk);
    read.push(...(sight?.messages ?? []));
    return sight?.isKicked;
  };
  await expect.poll(isKicked, { timeout: 30_000 }).toBe(true);
  expect(read).toEqual([]);
  // Ben's own message must still be there. Otherwise an empty list for Cem would prove nothing.
  await waitFor(['ben'], { messages: ['Cem sings too loudly'], members: list({ ben: ADMIN }) });
}, 120_000);

test('on a slow network, a new member can write right after joining', async () => {
  groupPk = await devices.ben.do('createGroup', 'Choir', [ids.cem]);
  await waitFor(['cem'], { isApproved: false });
  // With 7 seconds for each retrieval, Cem writes while his acceptance is still waiting for the
  // network.
  const endDelay = network.faults.add({ on: 'retrieve', delayMs: 7000 });
  const acceptance = devices.cem.do('accept', groupPk);
  // Give the application a second to save the accepted invitation. People need longer before they write.
  await sleepFor(1000);
  await devices.cem.do('writeToGroup', groupPk, 'Hi all');
  await acceptance;
  endDelay();
  await waitFor(['ben'], { messages: ['Hi all'] });
}, 60_000);

test('a member who leaves a group and is invited again is in it on both devices, although one of them learns of the removal or the invitation before it learns that they left', async () => {
  await devices.ada.do('write', ids.ben, 'Hello');
  groupPk = await devices.ben.do('createGroup', 'Choir', [ids.ada]);
  const isIn = { isKicked: false, members: list({ ben: ADMIN, ada: MEMBER }) };
  await waitFor(['ada', 'laptop', 'ben'], isIn);
  for (const first of ['removal', 'invitation']) {
    await devices.ada.do('leaveGroup', groupPk);
    // Polls only with Ben, so that Ada's two devices don't learn anything before their turn.
    const readMembers = async () => {
      await devices.ben.do('poll');
      return (await devices.ben.do('lookAtGroup', groupPk))?.members;
    };
    await expect.poll(readMembers, { timeout: 30_000 }).toEqual(list({ ben: ADMIN }));
    // In the first round, the laptop fetches the removal before the new invitation exists, and
    // before Ada's phone-side departure has been pushed by this test.
    if (first === 'removal') await devices.laptop.do('poll');
    await devices.ben.do('changeMembers', groupPk, { add: [ids.ada] });
    await devices.ben.do('writeToGroup', groupPk, first);
    if (first === 'removal') await devices.ada.do('poll');
    else {
      // In the second round, the laptop skips the removal and finds the new invitation first. Only
      // then does Ada upload her departure, and the laptop must not take it for a newer decision.
      await devices.laptop.do('poll');
      await devices.ada.do('push');
      await devices.laptop.do('poll');
    }
    await waitFor(['ada', 'laptop', 'ben'], {
      ...isIn,
      messages: expect.arrayContaining([first]),
    });
  }
}, 120_000);

test('a person who leaves a group while an admin promotes them does not stay in its list of members if they accept', async () => {
  await devices.cem.do('write', ids.ben, 'Hello');
  groupPk = await devices.ben.do('createGroup', 'Choir', [ids.cem]);
  await waitFor(['cem', 'ben'], { members: list({ ben: ADMIN, cem: MEMBER }) });
  await devices.cem.do('leaveGroup', groupPk);
  // Ben has not been told to poll since Cem left, so he promotes someone he still takes for a
  // member.
  await devices.ben.do('promote', groupPk, ids.cem);
  // Ben learns that Cem has left, and is still removing them when they accept.
  const release = network.faults.hold({ on: 'revoke_subaccount' });
  await waitFor(['ben'], { members: list({ ben: ADMIN, cem: 'REMOVED_MEMBER' }) });
  await waitFor(['cem'], { isApproved: false });
  const acceptance = devices.cem.do('accept', groupPk);
  // Cem has accepted, yet he is still listed as removed. This is checked before the release, while
  // the acceptance could still overwrite that status.
  await waitFor(['cem'], { members: list({ ben: ADMIN, cem: 'REMOVED_MEMBER' }) });
  release();
  await waitFor(['cem'], { isKicked: true });
  await waitFor(['ben'], { members: list({ ben: ADMIN }) });
  await acceptance;
}, 120_000);
