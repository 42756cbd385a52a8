import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Network, startNetwork } from '../../devnet/network';
import type { GroupPubkeyType } from '../shared/pub_key';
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
  [ada, adasLaptop, ben, cem] = await Promise.all(
    [1, 1, 2, 3].map(number => startDevice(network, number)),
  );
  const [first, second, third] = await Promise.all(
    [ada, ben, cem].map(device => device.do('getAccountId')),
  );
  ids = { ada: first, ben: second, cem: third };
}, 60_000);
afterAll(async () => {
  await endDevices([ada, adasLaptop, ben, cem]);
  await network.stop();
});

type Sight = Awaited<ReturnType<typeof look>>;
const look = (device: Device, groupPk: GroupPubkeyType) => device.do('lookAtGroup', groupPk);

const list = (members: Partial<Record<keyof typeof ids, string>>) =>
  Object.entries(members)
    .map(([name, status]) => `${ids[name as keyof typeof ids]} ${status}`)
    .sort();

/** Until each of them shows it. */
async function waitFor(devices: Device[], groupPk: GroupPubkeyType, sight: Partial<Sight>) {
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

test('who is invited reads and writes on all devices', async () => {
  // Ben knows Ada, Cem does not
  await ben.do('write', ids.ada, 'Hello');
  groupPk = await ada.do('createGroup', 'Choir', [ids.ben, ids.cem]);
  await waitFor([ben], groupPk, { name: 'Choir', isApproved: true });
  await waitFor([cem], groupPk, { name: 'Choir', isApproved: false });
  const acceptance = cem.do('accept', groupPk);
  await ada.do('push');
  await waitFor([ada, adasLaptop, ben, cem], groupPk, {
    isApproved: true,
    members: list({ ada: 'PROMOTION_ACCEPTED', ben: 'INVITE_ACCEPTED', cem: 'INVITE_ACCEPTED' }),
  });
  await acceptance;
  for (const device of [adasLaptop, ben, cem]) await device.do('writeToGroup', groupPk, 'La');
  await waitFor([ada, adasLaptop, ben, cem], groupPk, { messages: ['La', 'La', 'La'] });
}, 120_000);

test('members come, rise, leave and are removed, and read only what was written in their time', async () => {
  await ada.do('renameGroup', groupPk, 'Band');
  await ada.do('promote', groupPk, ids.ben);
  const [admin, member] = ['PROMOTION_ACCEPTED', 'INVITE_ACCEPTED'];
  await waitFor([ada, adasLaptop, ben, cem], groupPk, {
    name: 'Band',
    members: list({ ada: admin, ben: admin, cem: member }),
  });

  await ben.do('changeMembers', groupPk, { remove: [ids.cem] });
  await waitFor([cem], groupPk, { isKicked: true, messages: [], members: [] });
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
  // he has not heard of the invitation, nor of the key that came with it
  await ben.do('wakeUp');
  await ben.do('writeToGroup', groupPk, 'from Ben');
  const acceptance = cem.do('accept', groupPk);
  await waitFor([ada, ben, cem], groupPk, {
    members: list({ ada: admin, ben: admin, cem: member }),
  });
  await acceptance;
  await ada.do('writeToGroup', groupPk, 'with Cem');
  await waitFor([cem], groupPk, { messages: ['La', 'La', 'La', 'from Ben', 'with Cem'] });

  await cem.do('leaveGroup', groupPk);
  await waitFor([ada, adasLaptop, ben], groupPk, {
    members: list({ ada: admin, ben: admin }),
  });
  await ben.do('clearGroup', groupPk);
  await waitFor([ada, adasLaptop, ben], groupPk, { messages: [] });
}, 180_000);

test('admins decide what stays, and members take back what is theirs', async () => {
  await ada.do('writeToGroup', groupPk, 'before Cem');
  await ada.do('changeMembers', groupPk, { addWithHistory: [ids.cem] });
  await waitFor([cem], groupPk, { isApproved: false });
  // he closes the application at once, and the answer is still to be sent
  cem.do('accept', groupPk).catch(() => {});
  await waitFor([cem], groupPk, { messages: ['before Cem'] });
  await cem.kill();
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
  await waitFor(everybody, groupPk, {
    picture: expect.stringContaining('http'),
    timer: 86_400,
    messages: ['before Cem', 'noise', 'oops'],
  });
  expect(await cem.do('deleteFromGroup', groupPk, 'oops')).toBe(true);
  await waitFor(everybody, groupPk, { messages: ['before Cem', 'noise'] });

  await ada.do('changeMembers', groupPk, { removeWithMessages: [ids.cem] });
  await waitFor([ada, adasLaptop, ben], groupPk, { messages: ['before Cem'] });
  await waitFor([cem], groupPk, { isKicked: true, messages: [] });
  await ada.do('destroyGroup', groupPk);
  await waitFor([ben], groupPk, { isDestroyed: true, messages: [] });
  expect(await look(ada, groupPk)).toBeNull();
}, 180_000);
