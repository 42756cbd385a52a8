/*
 * Starts a test network with four devices of three accounts and checks what each device shows of a
 * group after its members change it. The first three tests build on one another: the first creates
 * the group whose key is in `groupPk`, and the next two go on from the members and messages left
 * before, so they must run in order. The last test creates its own groups. Commands go to the
 * devices through `do`, and `waitFor` polls until the devices show the expected state.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Network, startNetwork } from '../../devnet/network';
import type { GroupPubkeyType } from '../shared/pub_key';
import { sleepFor } from '../util/promise';
import { type Device, endDevices, startDevice } from './testing/start_device';

const PICTURE =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

let network: Network;
let ada: Device;
let adasLaptop: Device;
let ben: Device;
let cem: Device;
let ids: Record<'ada' | 'ben' | 'cem', string>;

beforeAll(async () => {
  network = await startNetwork();
  // The first two devices get the same number and so share one account. The numbers must stay in
  // the order of the variables on the left, because `Promise.all` keeps the order.
  [ada, adasLaptop, ben, cem] = await Promise.all(
    [1, 1, 2, 3].map(number => startDevice(network, number)),
  );
  // The laptop is not asked, because it has the same account id as Ada's phone.
  const [first, second, third] = await Promise.all(
    [ada, ben, cem].map(device => device.do('getAccountId')),
  );
  ids = { ada: first, ben: second, cem: third };
}, 120_000);
afterAll(async () => {
  await endDevices([ada, adasLaptop, ben, cem]);
  await network.stop();
});

type Sight = Awaited<ReturnType<typeof look>>;
/**
 * Resolves to null if the device does not have the group in its list.
 */
const look = (device: Device, groupPk: GroupPubkeyType) => device.do('lookAtGroup', groupPk);

/**
 * Turns names into the lines that a device shows, such as "<Ben's id> INVITE_ACCEPTED". The result
 * is sorted because `toMatchObject` compares arrays by position.
 */
const list = (members: Partial<Record<keyof typeof ids, string>>) =>
  Object.entries(members)
    .map(([name, status]) => `${ids[name as keyof typeof ids]} ${status}`)
    .sort();

/** Polls with these devices until each of them shows the group as in `sight`. */
async function waitFor(devices: Device[], groupPk: GroupPubkeyType, sight: Partial<Sight> | null) {
  // Fields that `sight` omits are not compared, but an array must match in full: `messages: []`
  // demands that there are none. Every device is polled again in each round, so a device that must
  // stay behind may not be in the list.
  await expect
    .poll(
      async () => {
        await Promise.all(devices.map(device => device.do('poll')));
        return Promise.all(devices.map(device => look(device, groupPk)));
      },
      { timeout: 30_000, interval: 300 },
    )
    .toMatchObject(devices.map(() => sight));
}

let groupPk: GroupPubkeyType;

test('invited members can read and write in the group on all their devices', async () => {
  // Ben knows Ada: he has written to her, so he joins her group at once. Cem has to accept the invitation.
  await ben.do('write', ids.ada, 'Hello');
  groupPk = await ada.do('createGroup', 'Choir', [ids.ben, ids.cem]);
  await waitFor([ben], groupPk, { name: 'Choir', isApproved: true });
  await waitFor([cem], groupPk, { name: 'Choir', isApproved: false });
  // Not awaited yet, so that Ada's push and the polls in `waitFor` run while Cem's device is still
  // accepting.
  const acceptance = cem.do('accept', groupPk);
  await ada.do('push');
  await waitFor([ada, adasLaptop, ben, cem], groupPk, {
    isApproved: true,
    members: list({ ada: 'PROMOTION_ACCEPTED', ben: 'INVITE_ACCEPTED', cem: 'INVITE_ACCEPTED' }),
  });
  await acceptance;
  // Ada's phone writes nothing, yet has to show all three messages, including the one from her own
  // laptop.
  for (const device of [adasLaptop, ben, cem]) await device.do('writeToGroup', groupPk, 'La');
  await waitFor([ada, adasLaptop, ben, cem], groupPk, { messages: ['La', 'La', 'La'] });
}, 120_000);

/**
 * Waits until a new second has begun: the date of the clearing is in whole seconds, and must be later than
 * the messages.
 */
async function clearBy(device: Device) {
  // Ends about 200 ms after a full second. At 300 ms past the second it waits 900 ms, at 999 ms it
  // waits 201 ms.
  await sleepFor(1200 - (Date.now() % 1000));
  await device.do('clearGroup', groupPk);
}

test('changes of a group reach all members, who can read only messages from their time in the group', async () => {
  await ada.do('renameGroup', groupPk, 'Band');
  await ada.do('promote', groupPk, ids.ben);
  const [admin, member] = ['PROMOTION_ACCEPTED', 'INVITE_ACCEPTED'];
  await waitFor([ada, adasLaptop, ben, cem], groupPk, {
    name: 'Band',
    members: list({ ada: admin, ben: admin, cem: member }),
  });

  // Ben removes Cem, which also shows that his promotion gave him the rights of an admin.
  await ben.do('changeMembers', groupPk, { remove: [ids.cem] });
  await waitFor([cem], groupPk, { isKicked: true, messages: [], members: [] });
  // What the devices show does not prove that the network was told to refuse Cem, so look for the
  // request itself. Entries without a list of requests count as empty.
  const wasShutOut = network.requests.some(({ requests = [] }) =>
    requests.some(({ method }) => method === 'revoke_subaccount'),
  );
  expect(wasShutOut).toBe(true);
  await waitFor([ada, adasLaptop, ben], groupPk, {
    members: list({ ada: admin, ben: admin }),
  });
  await ada.do('writeToGroup', groupPk, 'without Cem');
  await waitFor([ada, adasLaptop, ben], groupPk, { messages: ['La', 'La', 'La', 'without Cem'] });
  await ada.do('changeMembers', groupPk, { add: [ids.cem] });
  await waitFor([cem], groupPk, { isKicked: false, isApproved: false });
  // Ben's device has not polled since the invitation, so it does not have the group's new key yet.
  await ben.do('wakeUp');
  await ben.do('writeToGroup', groupPk, 'from Ben');
  const acceptance = cem.do('accept', groupPk);
  await waitFor([ada, ben, cem], groupPk, {
    members: list({ ada: admin, ben: admin, cem: member }),
  });
  await acceptance;
  await ada.do('writeToGroup', groupPk, 'with Cem');
  // Cem sees the messages from his first stay again, and the one that Ben wrote before he
  // accepted, but not "without Cem", which was written between his removal and the new invitation.
  await waitFor([cem], groupPk, { messages: ['La', 'La', 'La', 'from Ben', 'with Cem'] });

  await cem.do('leaveGroup', groupPk);
  await waitFor([ada, adasLaptop, ben], groupPk, {
    members: list({ ada: admin, ben: admin }),
  });
  await adasLaptop.do('setOnline', false);
  // This message is written before Ben clears the group but reaches the network afterwards, so it
  // has to survive the clearing.
  await adasLaptop.do('writeToGroup', groupPk, 'written offline');
  await clearBy(ben);
  await waitFor([ada, ben], groupPk, { messages: [] });
  await adasLaptop.do('wakeUp');
  await adasLaptop.do('setOnline', true);
  await waitFor([ada, adasLaptop, ben], groupPk, { messages: ['written offline'] });
  // Ada's last message waits for a poll of the group, which ends while she is clearing the group.
  await ada.do('wakeUp');
  const answerPoll = network.faults.hold({ on: 'retrieve' });
  await ada.do('writeToGroup', groupPk, 'a slip');
  let uploads = 0;
  // Counts the uploads as a side effect, and picks the first one to be held. Later uploads pass,
  // and `uploads` tells the test how far Ada's device has got.
  const isFirstUpload = () => {
    uploads += 1;
    return uploads === 1;
  };
  const endUpload = network.faults.hold({ on: 'store', when: isFirstUpload });
  const clearing = clearBy(ada);
  // The order makes two uploads overlap. The first is held, then the answered poll lets the
  // waiting message go, and the first may end once a second has begun. If it were released
  // earlier, the message might go out after the clearing, and the test would miss this case.
  await expect.poll(() => uploads, { timeout: 10_000 }).toBeGreaterThan(0);
  answerPoll();
  await expect.poll(() => uploads, { timeout: 10_000 }).toBeGreaterThan(1);
  endUpload();
  await clearing;
  await ada.do('writeToGroup', groupPk, 'better');
  await waitFor([ada, adasLaptop, ben], groupPk, { messages: ['better'] });
  // Leaves the group empty, because the next test expects exactly the messages that it writes
  // itself.
  await clearBy(ben);
  await waitFor([ada, adasLaptop, ben], groupPk, { messages: [] });
}, 180_000);

test('admins can delete messages of others, and members their own', async () => {
  await ada.do('writeToGroup', groupPk, 'before Cem');
  // Unlike `add` in the previous test, this has to show Cem a message from before his invitation.
  await ada.do('changeMembers', groupPk, { addWithHistory: [ids.cem] });
  await waitFor([cem], groupPk, { isApproved: false });
  // Cem's application ends before it has sent the answer to the invitation.
  cem.do('accept', groupPk).catch(() => {});
  await waitFor([cem], groupPk, { messages: ['before Cem'] });
  // Makes the pending `accept` call fail. The empty `catch` above keeps that from becoming an
  // unhandled rejection, which would fail the test run.
  await cem.kill();
  // The same account number and folder let the new process go on with the stored data. `cem` must
  // be replaced, so that later steps and `afterAll` use the running device.
  cem = await startDevice(network, 3, cem.folder);
  await waitFor([cem, ada], groupPk, {
    messages: ['before Cem'],
    members: list({ ada: 'PROMOTION_ACCEPTED', ben: 'PROMOTION_ACCEPTED', cem: 'INVITE_ACCEPTED' }),
  });

  await ben.do('changePicture', groupPk, PICTURE);
  await ada.do('setGroupTimer', groupPk, 86_400);
  await cem.do('writeToGroup', groupPk, 'oops');
  await cem.do('writeToGroup', groupPk, 'noise');
  const everybody = [ada, adasLaptop, ben, cem];
  // The texts are expected in alphabetical order, not in the order of writing: "oops" was written
  // before "noise". The picture was set as a data URL, but must come back as a web address.
  await waitFor(everybody, groupPk, {
    picture: expect.stringContaining('http'),
    timer: 86_400,
    messages: ['before Cem', 'noise', 'oops'],
  });
  expect(await cem.do('deleteFromGroup', groupPk, 'oops')).toBe(true);
  await waitFor(everybody, groupPk, { messages: ['before Cem', 'noise'] });

  // Cem writes once more while Ada's device is removing him.
  let isBeingRemoved = false;
  // Tells the test that the request has arrived, and returns true so that it is held.
  const when = () => {
    isBeingRemoved = true;
    return true;
  };
  const release = network.faults.hold({ on: 'revoke_subaccount', when });
  const removal = ada.do('changeMembers', groupPk, { removeWithMessages: [ids.cem] });
  await expect.poll(() => isBeingRemoved, { timeout: 10_000 }).toBe(true);
  // The revocation is still held, so Cem can write. Ben has to show the message before the
  // release, otherwise the test would not prove that the removal deletes it, too.
  await cem.do('writeToGroup', groupPk, 'last word');
  await waitFor([ben], groupPk, { messages: ['before Cem', 'last word', 'noise'] });
  release();
  await removal;
  await waitFor([ada, adasLaptop, ben], groupPk, { messages: ['before Cem'] });
  await waitFor([cem], groupPk, { isKicked: true, messages: [] });
  await ada.do('destroyGroup', groupPk);
  await waitFor([ben], groupPk, { isDestroyed: true, messages: [] });
  // Ada destroyed the group herself, so it leaves her list, while Ben still sees it marked as
  // destroyed.
  expect(await look(ada, groupPk)).toBeNull();
}, 180_000);

const ADMIN_AND_CEM = { ben: 'PROMOTION_ACCEPTED', cem: 'INVITE_ACCEPTED' };
const EMPTY = { messages: [], members: [] };

interface Ending {
  act(groupPk: GroupPubkeyType): Promise<unknown>;
  /** How Ada's devices show the group afterwards. Null if it is no longer in the list. */
  left: Partial<Sight> | null;
  /** The kind of notice that the other members see. */
  notice?: string;
  /** The messages and members that the other devices show. */
  messages: string[];
  /**
   * Uses names instead of ids, because `ids` is not set until `beforeAll` has run, after this
   * table is built. The test converts them with `list`.
   */
  members: Partial<Record<keyof typeof ids, string>>;
}

/**
 * The ways in which Ada's membership in one of Ben's groups can end. The test creates a group for each of
 * them, and names the group after it.
 */
const ENDINGS: Record<string, Ending> = {
  decline: {
    // Ada never joins this group, so the others go on showing her invitation as sent, and there is
    // no "La" from her.
    act: id => ada.do('decline', id),
    left: null,
    messages: [],
    members: { ...ADMIN_AND_CEM, ada: 'INVITE_SENT' },
  },
  leave: {
    act: id => ada.do('leaveGroup', id),
    left: null,
    notice: 'left',
    messages: ['La'],
    members: ADMIN_AND_CEM,
  },
  removed: {
    // The name in `left` must equal the key of the entry, because the test names the group after
    // the key.
    act: id => ben.do('changeMembers', id, { remove: [ids.ada] }),
    left: { ...EMPTY, name: 'removed', isKicked: true },
    notice: 'kicked',
    messages: ['La'],
    members: ADMIN_AND_CEM,
  },
  'removed with messages': {
    act: id => ben.do('changeMembers', id, { removeWithMessages: [ids.ada] }),
    left: { ...EMPTY, name: 'removed with messages', isKicked: true },
    notice: 'kicked',
    messages: [],
    members: ADMIN_AND_CEM,
  },
  destroyed: {
    act: id => ben.do('destroyGroup', id),
    left: { ...EMPTY, name: 'destroyed', isDestroyed: true },
    messages: [],
    members: {},
  },
};

test('all devices agree after a member declines, leaves or is removed, or the group is destroyed', async () => {
  const groups = new Map<string, GroupPubkeyType>();
  for (const how of Object.keys(ENDINGS)) {
    groups.set(how, await ben.do('createGroup', how, [ids.ada, ids.cem]));
  }
  const invited = [...groups.values()];
  const joined = invited.filter(id => id !== groups.get('decline'));
  for (const id of invited) await waitFor([ada, cem], id, { isApproved: false });
  await Promise.all([
    ...joined.map(id => ada.do('accept', id)),
    ...invited.map(id => cem.do('accept', id)),
  ]);
  await ada.do('push');
  const members = list({ ...ADMIN_AND_CEM, ada: 'INVITE_ACCEPTED' });
  for (const id of joined) await waitFor([ada, adasLaptop, ben, cem], id, { members });
  // Gives each joined group a message from Ada, so that the endings can show whether it stays or
  // is deleted with her.
  for (const id of joined) await ada.do('writeToGroup', id, 'La');
  for (const id of joined) await waitFor([adasLaptop, ben, cem], id, { messages: ['La'] });

  for (const [how, id] of groups) await ENDINGS[how].act(id);
  // Wait for Ada's phone first. Her laptop does not poll until then, so it gets all changes at once.
  for (const device of [ada, adasLaptop]) {
    for (const [how, id] of groups) await waitFor([device], id, ENDINGS[how].left);
    await device.do('push');
  }
  for (const [how, id] of groups) {
    const { notice, messages, members: remaining } = ENDINGS[how];
    // Ben destroyed this group and no longer lists it, so Cem alone is left to compare.
    if (how === 'destroyed') expect(await look(ben, id)).toBeNull();
    const others = how === 'destroyed' ? [cem] : [ben, cem];
    await waitFor(others, id, { messages, members: list(remaining) });
    if (!notice) continue;
    for (const device of others) {
      // The notices are read once, without polling. Others may be in the list, so look for this
      // one, and let `how` name the group if it is absent.
      expect((await look(device, id))?.notices, how).toContain(`${notice} ${ids.ada}`);
    }
  }
}, 240_000);
