import { afterAll, beforeAll, expect, test } from 'vitest';
import { getItemById } from '../../data/items';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { type ConnectedDatabase, connectDatabase } from '../../data/testing/connect_database';
import { BlockedNumberController, connectBlockedConversations } from './blocked_contacts';

const [anna, ben, carl] = ['a', 'b', 'c'].map(digit => `05${digit.repeat(64)}`);
let database: ConnectedDatabase;

beforeAll(async () => {
  database = await connectDatabase();
});
afterAll(() => database.remove());

test('the list follows every change, and so do the conversations', async () => {
  const committed: string[] = [];
  connectBlockedConversations(async id => {
    committed.push(id);
    if (id === carl) throw new Error('no such conversation');
  });
  const takeCommitted = () => committed.splice(0);
  const readStored = async () => (await getItemById(SettingsKey.blocked))?.value;

  await Storage.put(SettingsKey.blocked, [anna]);
  expect(BlockedNumberController.isBlocked(anna)).toBe(false);
  await BlockedNumberController.load();
  expect(BlockedNumberController.isBlocked(anna.toUpperCase())).toBe(true);

  await BlockedNumberController.block(ben.toUpperCase());
  await BlockedNumberController.setBlocked(anna, true);
  expect(takeCommitted()).toEqual([ben]);
  expect(await readStored()).toEqual([anna, ben]);

  await BlockedNumberController.unblockAll([carl, anna]);
  expect(takeCommitted()).toEqual([carl, anna]);
  expect(await readStored()).toEqual([ben]);

  await expect(BlockedNumberController.unblockAll([ben, ''])).rejects.toThrow('Invalid pubkey');
  expect(BlockedNumberController.getBlockedNumbers()).toEqual([ben]);
});
