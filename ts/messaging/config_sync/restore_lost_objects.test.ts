/*
 * Plays through the loss of our saved configuration in one long test. It fills the database,
 * deletes the dump, restores the objects and finally merges changes from a simulated second
 * device. The steps share the same account and database, so each depends on the ones before it.
 */
import { expect, test } from 'vitest';
import { ContactsConfigWrapperNode } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { ConfigDumpData } from '../../data/config_dump';
import { Data } from '../../data/data';
import { share } from '../../util/testing/share';
import { ContactsWrapperActions } from '../../webworker/wrappers/contacts';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { OpenGroupData } from '../communities/rooms';
import { ConvoHub } from '../conversations/registry';
import { startConversations } from '../testing/start_conversations';
import { restoreLostObjects } from './restore_lost_objects';
import { initializeZuvOdizuUtilWrappers } from './user_objects';

const ROOM = 'http://community.example.org/lounge';
const NAMESPACES = { messages: 0, contacts: 3 };

const page = share(startConversations, 'end');

test('if our saved configuration is lost, rebuilds it from the database, then merges the copy on the network into it', async () => {
  const [ann, ben, carl] = await Promise.all([2, 3, 4].map(page.makeId));
  for (const id of [ann, ben]) {
    const convo = await ConvoHub.use().getOrCreateAndWait(id, 'private');
    convo.setActiveAt(1_700_000_000_000);
    await convo.setNickname('old');
  }
  // The entry of a community is built from its room, including the server's key. Without a known
  // room, makeCommunityRecord returns null.
  await OpenGroupData.saveV2OpenGroupRoom({
    conversationId: ROOM,
    roomId: 'lounge',
    serverUrl: 'http://community.example.org',
    serverPublicKey: 'd4'.repeat(32),
  });
  const community = await ConvoHub.use().getOrCreateAndWait(ROOM, 'group');
  // Inactive communities are not stored in the configuration.
  community.setActiveAt(1_700_000_000_000);
  await community.commit();
  // Both namespaces start with a known last hash, so that the test can tell which one the
  // restoring clears.
  for (const namespace of Object.values(NAMESPACES)) {
    const last = { convoId: page.accountId, snode: 'node', hash: 'last', expiresAt: 9e15 };
    await Data.updateLastHash({ ...last, namespace });
  }

  await ConfigDumpData.deleteDumpFor(page.accountId);
  await initializeZuvOdizuUtilWrappers();
  // Proves that the contacts are really gone from the configuration, while the database still has
  // them.
  expect(await ContactsWrapperActions.getAll()).toEqual([]);
  await page.reload();
  await restoreLostObjects();
  expect(await UserGroupsWrapperActions.getAllCommunities()).toHaveLength(1);
  const lastHashes = Object.values(NAMESPACES).map(namespace =>
    Data.getLastHashBySnode(page.accountId, 'node', namespace),
  );
  // In the order of NAMESPACES: the hash for messages stays, the one for contacts is forgotten.
  expect(await Promise.all(lastHashes)).toEqual(['last', null]);

  // An upload before the first merge must not override the values of the other device.
  await ContactsWrapperActions.push();
  // Pushing alone must not count as a merge.
  expect(await ContactsWrapperActions.hasMerged()).toBe(false);
  // Uses our secret key, so it acts as another device of the same account. It has a newer nickname
  // for ann, adds carl and knows nothing of ben.
  const phone = new ContactsConfigWrapperNode(page.secretKey);
  phone.set({ id: ann, nickname: 'new' });
  phone.set({ id: carl });
  const messages = phone.push().data.map((data, i) => ({ data, hash: `phone ${i}` }));
  await ContactsWrapperActions.merge(messages);
  expect(await ContactsWrapperActions.hasMerged()).toBe(true);
  const nicknames = (await ContactsWrapperActions.getAll()).map(({ id, nickname }) => [
    id,
    nickname,
  ]);
  // The rebuilt 'old' of ann gives way to 'new' from the phone. Ben keeps 'old', as only the
  // rebuilt object has him, and carl arrives without a nickname. Comparing maps makes the order of
  // the contacts irrelevant.
  expect(new Map(nicknames as [string, string][])).toEqual(
    new Map([
      [ann, 'new'],
      [ben, 'old'],
      [carl, null],
    ]),
  );
});
