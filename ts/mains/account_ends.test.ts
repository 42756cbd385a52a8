/**
 * After deleting an account or signing out, its data on the network is either complete or completely deleted.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { type Network, startNetwork } from '../../devnet/network';
import { ContactsConfigWrapperNode } from '../../zuvodizu/zuvodizu_util_nodejs';
import { makeTestAccount } from '../data/testing/test_account';
import { fromBase64ToArray } from '../util/string';
import { type Device, endDevices, startDevice } from './testing/start_device';

vi.setConfig({ testTimeout: 60_000 });

const PATIENCE = { timeout: 30_000 };
const ACCOUNT = 1;
const MESSAGES = 0;
const CONTACTS = 3;

let network: Network;
let device: Device;
let us: string;
let secretKey: Uint8Array;
let them: string;

beforeAll(async () => {
  network = await startNetwork();
  const { accountId, identityKey } = await makeTestAccount(ACCOUNT);
  us = accountId;
  secretKey = identityKey.ed25519KeyPair.privateKey;
  them = (await makeTestAccount(2)).accountId;
});
beforeEach(async () => {
  const left = readSwarm('all').map(({ hash }) => hash);
  network.nodes[0].context.messages.delete(us, left);
  device = await startDevice(network, ACCOUNT);
  await device.do('write', them, 'Hello');
  await device.do('nickname', them, 'Ben');
  await device.do('push');
  expect(readContacts()).toEqual(['Ben']);
  await device.do('poll');
});
afterEach(() => {
  network.faults.clear();
  return endDevices([device]);
});
afterAll(() => network.stop());

const readSwarm = (namespace: number | 'all') =>
  network.nodes[0].context.messages.findAll(us, namespace);

/** Reads the contacts from the network, as a new computer does. */
function readContacts(): (string | null)[] {
  const contacts = new ContactsConfigWrapperNode(secretKey);
  contacts.merge(
    readSwarm(CONTACTS).map(({ data, hash }) => ({ data: fromBase64ToArray(data), hash })),
  );
  return contacts.getAll().map(({ nickname }) => nickname);
}

test('if a node fails while an account is being deleted, uploads the contacts again and says whether messages may be lost', async () => {
  const at = network.swarmOf(us)[0].key;
  const messages = readSwarm(MESSAGES);
  network.faults.add({ on: 'delete', badSignatures: 'own', at });
  expect(await device.do('clear', true)).toEqual({ token: 'clearDataErrorDescriptionGeneric' });
  expect(readSwarm(MESSAGES)).toEqual(messages);
  network.faults.clear();
  network.faults.add({ on: 'delete_all', badSignatures: 'own', at });
  expect(await device.do('clear', true)).toEqual({ token: 'clearDataMessagesLost' });
  await expect.poll(readContacts, PATIENCE).toEqual(['Ben']);
});

test('after a crash during the deletion of an account, uploads everything again at the next start', async () => {
  const end = new Promise<void>(resolve => {
    const change = (answer: unknown) => {
      resolve(device.kill());
      return answer;
    };
    network.faults.add({ on: 'delete_all', change });
  });
  device.do('clear', true).catch(() => {});
  await end;
  expect(readSwarm('all')).toEqual([]);
  device = await startDevice(network, ACCOUNT, device.folder);
  await expect.poll(readContacts, PATIENCE).toEqual(['Ben']);
});

test('deletes all data of an account from the network, even if its configuration is just being uploaded', async () => {
  await device.do('nickname', them, 'Benedict');
  let isStoring = false;
  const when = () => {
    isStoring = true;
    return true;
  };
  network.faults.add({ on: 'store', when, delayMs: 1000 });
  const pushed = device.do('push');
  await expect.poll(() => isStoring, PATIENCE).toBe(true);
  expect(await device.do('clear', true)).toBeNull();
  await pushed;
  expect(readSwarm('all')).toEqual([]);
});

test('sends the last changes and messages before clearing the device', async () => {
  await device.do('nickname', them, 'Benedict');
  await device.do('setOnline', false);
  // The dialog that asks for confirmation mentions only changes that the user has made, not this read
  // receipt.
  await device.do('sendReadReceipt', them);
  const question = { token: 'clearDataOpenWork', items: 'your latest changes' };
  expect(await device.do('clear', false)).toEqual(question);
  await device.do('setOnline', true);
  await device.do('write', them, 'Bye');
  expect(await device.do('clear', false)).toBeNull();
  expect(readContacts()).toEqual(['Benedict']);
  expect(readSwarm(MESSAGES)).toHaveLength(2);
});
