/*
 * Runs the block list against a real store and configuration, checking that the list in memory,
 * its stored copy, the conversation and our contacts entry agree after each change. Loading
 * happens only once per run, so the first test must write its stored list before anything else
 * loads it.
 */
import { expect, test, vi } from 'vitest';
import { Data } from '../../data/data';
import { getItemById } from '../../data/items';
import { SettingsKey } from '../../data/settings_key';
import { Storage } from '../../data/storage';
import { share } from '../../util/testing/share';
import { ContactsWrapperActions } from '../../webworker/wrappers/contacts';
import { startConversations } from '../testing/start_conversations';
import { BlockedNumberController } from './blocked_contacts';
import { declineConversationWithoutConfirm } from './decline_request';
import { ConvoHub } from './registry';

const page = share(startConversations, 'end');

test('blocking and unblocking changes the stored list and our configuration', async () => {
  const [anna, ben] = await Promise.all([page.makeId(2), page.makeId(3)]);
  const carl = await page.makeId(4);
  const readStored = async () => (await getItemById(SettingsKey.blocked))?.value;
  const isBlockedElsewhere = async () => (await ContactsWrapperActions.get(ben))?.blocked;
  const convo = await ConvoHub.use().getOrCreateAndWait(ben, 'private');
  convo.setActiveAt(1);

  await Storage.put(SettingsKey.blocked, [anna]);
  // The list was written behind the controller's back, so nobody counts as blocked until `load`
  // has run.
  expect(BlockedNumberController.isBlocked(anna)).toBe(false);
  await BlockedNumberController.load();
  expect(BlockedNumberController.isBlocked(anna.toUpperCase())).toBe(true);

  await BlockedNumberController.block(ben.toUpperCase());
  // Anna is blocked already, so this changes nothing and she keeps her place before Ben.
  await BlockedNumberController.setBlocked(anna, true);
  expect([convo.isBlocked(), await isBlockedElsewhere()]).toEqual([true, true]);
  expect(await readStored()).toEqual([anna, ben]);

  // Carl was never blocked. His id is ignored and must not stop Ben from being unblocked.
  await BlockedNumberController.unblockAll([carl, ben]);
  expect([convo.isBlocked(), await isBlockedElsewhere()]).toEqual([false, false]);
  expect(await readStored()).toEqual([anna]);

  // All ids are checked before the list is touched, so one invalid id leaves Anna blocked.
  await expect(BlockedNumberController.unblockAll([anna, ''])).rejects.toThrow('Invalid pubkey');
  expect(BlockedNumberController.getBlockedNumbers()).toEqual([anna]);
});

test('blocks the sender of a declined message request even if deleting the chat fails', async () => {
  const dan = await page.makeId(5);
  const convo = await ConvoHub.use().getOrCreateAndWait(dan, 'private');
  const deletion = vi.spyOn(Data, 'removeAllMessagesInConversation');
  deletion.mockRejectedValueOnce(new Error('the disk is full'));
  const decline = declineConversationWithoutConfirm({ conversationId: dan, alsoBlock: true });
  // The error still reaches the caller, but the block must be in place by then.
  await expect(decline).rejects.toThrow('the disk is full');
  expect(convo.isBlocked()).toBe(true);
});
