/*
 * Tests how group objects get from saved dumps into the worker and back, using groups whose dumps
 * are intact, deleted, damaged or not listed in our configuration. createGroup makes a group in
 * memory, and the tests then save, delete or overwrite dumps before loading again. The later tests
 * check that an admin key is saved in time and that groups return after their thread has ended.
 */
import { beforeAll, expect, test } from 'vitest';
import { UserGroupsWrapperNode } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { ConfigDumpData } from '../../data/config_dump';
import type { GroupPubkeyType } from '../../shared/pub_key';
import { share } from '../../util/testing/share';
import { runningThreads } from '../../webworker/testing/node_workers';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { getSwarmPollingInstance } from '../receiving/polling/swarm_poller';
import { startConversations } from '../testing/start_conversations';
import { initGroupObject, loadGroupDumpsAndCleanup, rebuildConfigObjects } from './group_objects';
import { pendingChangesForGroup } from './pending_changes';
import { saveChangedDumps } from './save_dumps';
import { initializeZuvOdizuUtilWrappers } from './user_objects';

const page = share(() => startConversations({ rebuildConfigObjects }), 'end');

beforeAll(async () => {
  await initializeZuvOdizuUtilWrappers();
});

/**
 * The group's object has to be initialised before its name can be set. No dump is passed, so
 * initGroupObject looks for one in the database and starts empty if there is none.
 */
async function createGroup(name: string): Promise<GroupPubkeyType> {
  const group = await UserGroupsWrapperActions.createGroup();
  const groupPk = group.pubkeyHex as GroupPubkeyType;
  await initGroupObject(group);
  await MetaGroupWrapperActions.infoSet(groupPk, { name });
  await MetaGroupWrapperActions.keyRekey(groupPk);
  return groupPk;
}

const getName = async (groupPk: GroupPubkeyType) =>
  (await MetaGroupWrapperActions.infoGet(groupPk)).name;
const isSaved = async (groupPk: GroupPubkeyType) =>
  (await ConfigDumpData.getAllDumpsWithoutData()).some(({ publicKey }) => publicKey === groupPk);

test('loads every intact group, even if others are damaged or lost', async () => {
  const whole = await createGroup('Chess');
  const lost = await createGroup('Lost');
  const invited = await createGroup('Invited');
  const broken = await createGroup('Broken');
  const unlisted = `03${'b2'.repeat(32)}` as const;
  // A group with a pending invitation gets a new dump like a lost one, but is not polled. That is
  // why only `lost` is expected among the tracked groups below.
  await UserGroupsWrapperActions.setGroup({ pubkeyHex: invited, invitePending: true });
  await saveChangedDumps();
  // These three bytes are no valid dump. Loading `broken` fails and is only logged, while
  // `unlisted` is sorted out before its data is read.
  const data = Uint8Array.of(1, 2, 3);
  for (const groupPk of [lost, invited]) await ConfigDumpData.deleteDumpFor(groupPk);
  for (const groupPk of [broken, unlisted]) {
    const variant = `MetaGroupConfig-${groupPk}`;
    await ConfigDumpData.saveConfigDump({ publicKey: groupPk, variant, data });
  }
  // A row whose variant does not end in a full group id must not stop the others from loading.
  await ConfigDumpData.saveConfigDump({ publicKey: 'odd', variant: 'MetaGroupConfig-05', data });

  await initializeZuvOdizuUtilWrappers();
  expect((await loadGroupDumpsAndCleanup()).sort()).toEqual([whole, lost, invited].sort());
  expect(await getName(whole)).toBe('Chess');
  // The replacement for a lost dump starts empty, so the name is gone until the swarm's messages
  // are fetched again.
  expect(await getName(lost)).toBeNull();
  const polled = getSwarmPollingInstance().getTrackedGroups();
  expect(polled.map(({ pubkey }) => pubkey.key)).toEqual([lost]);

  // Before the first merge, keeps groups that are missing in our configuration, because the swarm's copy may
  // contain them.
  expect(await isSaved(unlisted)).toBe(true);
  const { data: stored } = await UserGroupsWrapperActions.push();
  // Merging our own pushed messages is enough for hasMerged to return true, and from then on dumps
  // of unlisted groups are deleted.
  await UserGroupsWrapperActions.merge(stored.map((part, i) => ({ data: part, hash: `${i}` })));
  await loadGroupDumpsAndCleanup();
  expect(await isSaved(unlisted)).toBe(false);
});

test('saves the admin key of a new group before the group is uploaded', async () => {
  const groupPk = await createGroup('New');
  const { messages } = await pendingChangesForGroup(groupPk);
  const [dump] = await ConfigDumpData.getByVariantAndPubkey('UserGroupsConfig', page.accountId);
  // The test never saves dumps itself, so pendingChangesForGroup must have done it. Reading the
  // row into a separate object proves that the key is in the database and not just in the worker's
  // memory.
  const saved = new UserGroupsWrapperNode(page.secretKey, dump.data);
  expect(saved.getGroup(groupPk)?.secretKey).toHaveLength(64);
  expect(messages.map(({ namespace }) => namespace)).toEqual([12, 13]);
});

test('loads the groups again after the thread that holds them has crashed', async () => {
  const groupPk = await createGroup('Choir');
  // Whatever exists only in the thread's memory is lost with it, so the name can come back only
  // from this saved dump.
  await saveChangedDumps();
  await Promise.all([...runningThreads].map(thread => thread.terminate()));
  expect(await getName(groupPk)).toBe('Choir');
});
