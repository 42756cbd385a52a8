/** Measures joining a large group, and polling it without new messages. */

import { initGroupObject } from '../ts/messaging/config_sync/group_objects';
import { ConvoHub } from '../ts/messaging/conversations/registry';
import { SwarmPollingGroupConfig } from '../ts/messaging/groups/receive/merge';
import { startJobRunners } from '../ts/messaging/jobs/start_runners';
import { getNamespacesToPollFrom } from '../ts/messaging/receiving/polling/poll_key';
import { pollNodeForKey } from '../ts/messaging/receiving/polling/poll_node';
import type { RetrievedMessage } from '../ts/messaging/receiving/polling/retrieved_items';
import { connectConversations } from '../ts/messaging/testing/connect_conversations';
import { SnodePool } from '../ts/network/nodes/snode_pool';
import type { GroupPubkeyType } from '../ts/shared/pub_key';
import { readLoadedGroups } from '../ts/store/groups/slice';
import { createStore } from '../ts/store/store';
import { fromBase64ToArray, fromHexToArray, fromUInt8ArrayToBase64 } from '../ts/util/string';
import { MetaGroupWrapperActions } from '../ts/webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../ts/webworker/wrappers/user_groups';
import { MetaGroupWrapperNode, UserGroupsWrapperNode } from '../zuvodizu/zuvodizu_util_nodejs';
import { measureMs } from './measure';
import type { Row } from './row';

const MEMBERS = 100;
const POLLS = 20;

/**
 * Joins one group through the full path, then merges an equal twin with only the bare steps. The
 * joined group is afterwards polled repeatedly to compare the work after a poll with the poll's
 * request.
 */
export async function benchGroups(): Promise<Row[]> {
  const page = await connectConversations();
  await startJobRunners();
  const strangers = await Promise.all(
    Array.from({ length: 3 * MEMBERS }, (_, index) => page.makeId(index + 2)),
  );
  // Cuts the 300 ids into three separate parts and leaves out the last id of each: part 0 takes 0
  // to 98, part 1 takes 100 to 198. These 99 members and our own account make the 100 of
  // `MEMBERS`.
  const [known, others, first] = [0, 1, 2].map(part =>
    strangers.slice(part * MEMBERS, (part + 1) * MEMBERS - 1),
  );
  // Joins a group of other people first, so that costs of the first run don't count, while the
  // members of the measured group are still new.
  const warmUp = await prepareGroup(page, first);
  await SwarmPollingGroupConfig.handleGroupSharedConfigMessages(warmUp.items, warmUp.groupPk);
  const group = await prepareGroup(page, known);
  // The twin has the same members but its own keys and messages. It is needed because merging
  // `group` a second time would not repeat the work of the first merge.
  const twin = await prepareGroup(page, known);
  const store = createStore();

  const joining = await measureMs(async () => {
    await SwarmPollingGroupConfig.handleGroupSharedConfigMessages(group.items, group.groupPk);
    store.dispatch(readLoadedGroups([group.groupPk]));
  });
  // Makes sure that the measured joining really brought all members into the store. A run that
  // silently skipped them would look fast. The expected 100 includes our own account.
  const shown = store.getState().groups.members[group.groupPk]?.length;
  if (shown !== MEMBERS) throw new Error(`${shown} members are shown`);
  const bare = await measureMs(async () => {
    await MetaGroupWrapperActions.metaMerge(twin.groupPk, sortItems(twin.items));
    // Uses ids that no earlier step has touched, so that conversations have to be created here
    // too, as for the members in the joining.
    for (const id of others) await ConvoHub.use().getOrCreateAndWait(id, 'private');
  });

  const [node] = await SnodePool.getSwarmFor(group.groupPk);
  const namespaces = getNamespacesToPollFrom('groupv2');
  const poll = () => pollNodeForKey(node, group.groupPk, namespaces, 'groupv2');
  // This first poll isn't timed. It stops the benchmark if polling doesn't work, since the times
  // of failed requests would mean nothing.
  if (!(await poll())) throw new Error('the group cannot be polled');
  let [work, request] = [0, 0];
  // Times the request and the work after it in turn and adds up each. The work gets an empty list,
  // as after a poll without news. Dividing both sums by `POLLS` gives the averages, and the ratio
  // of the sums is the same as that of the averages.
  for (let round = 0; round < POLLS; round++) {
    request += await measureMs(poll);
    work += await measureMs(() =>
      SwarmPollingGroupConfig.handleGroupSharedConfigMessages([], group.groupPk),
    );
  }
  await page.end();
  return [
    {
      what: `join a group of ${MEMBERS}`,
      ours: `${joining.toFixed(0)} ms`,
      beside: `${bare.toFixed(0)} ms (only merging it, and saving as many conversations)`,
      ratio: joining / bare,
      aim: 2,
    },
    {
      what: 'the work after polling that group without new messages',
      ours: `${(work / POLLS).toFixed(1)} ms`,
      beside: `${(request / POLLS).toFixed(1)} ms (the poll's request)`,
      ratio: work / request,
      aim: 1,
    },
  ];
}

/**
 * Creates a group to which somebody else has invited us. Returns its configuration messages, which are not
 * merged yet.
 */
async function prepareGroup(
  page: Awaited<ReturnType<typeof connectConversations>>,
  members: string[],
) {
  // Only the new key pair is taken from this wrapper. The secret key goes to the admin's wrapper
  // below, while the group that we store gets `authData` instead, as for somebody who was invited.
  const { pubkeyHex, secretKey } = new UserGroupsWrapperNode(page.secretKey).createGroup();
  const groupPk = pubkeyHex as GroupPubkeyType;
  // `slice(2)` drops the two hex digits of the prefix, because the wrapper takes the bare public
  // key.
  const admin = new MetaGroupWrapperNode({
    groupEd25519Pubkey: fromHexToArray(groupPk.slice(2)),
    groupEd25519Secretkey: secretKey,
    userEd25519Secretkey: page.secretKey,
    metaDumped: null,
  });
  admin.infoSet({ name: 'Choir' });
  // Our own account is a member too, so the 99 ids passed in give a group of 100.
  for (const id of [page.accountId, ...members]) {
    admin.memberConstructAndSet(id);
    admin.memberSetProfileDetails(id, { name: `Singer ${id.slice(-4)}`, profileUpdatedSeconds: 1 });
  }
  // The members have to be set before the keys are renewed, and both before `push`, which hands
  // out the resulting messages.
  admin.keyRekey();
  const { groupInfo, groupMember, groupKeys } = admin.push();
  // Info and members can each consist of several messages, the keys of at most one. The namespace
  // is the only mark of the kind, and `sortItems` relies on the same three numbers.
  const parts = [
    ...(groupInfo?.data ?? []).map(data => ({ data, namespace: 13 })),
    ...(groupMember?.data ?? []).map(data => ({ data, namespace: 14 })),
    ...(groupKeys ? [{ data: groupKeys.data, namespace: 12 }] : []),
  ];
  // The running index keeps the hashes within a group distinct: one message of each kind gives
  // `hash130`, `hash141` and `hash122`. The expiration lies 1000 seconds ahead.
  const items = parts.map(
    ({ data, namespace }, index): RetrievedMessage => ({
      namespace,
      data: fromUInt8ArrayToBase64(data),
      hash: `hash${namespace}${index}`,
      storedAt: Date.now(),
      expiration: Date.now() + 1_000_000,
    }),
  );
  const authData = admin.makeSwarmSubAccount(page.accountId);
  const group = await UserGroupsWrapperActions.setGroup({ pubkeyHex, name: 'Choir', authData });
  if (!group) throw new Error('the group was not stored');
  // The conversation and the group object are created here, so that the measured joining starts
  // with a group that is already known but has no merged configuration.
  await ConvoHub.use().getOrCreateAndWait(groupPk, 'groupv2');
  await initGroupObject(group, null);
  return { groupPk, items };
}

/**
 * Turns polled messages into the input of a bare merge: decodes the base64 text and sorts by
 * namespace. A kind without messages gets an empty list.
 */
function sortItems(items: RetrievedMessage[]) {
  const choose = (wanted: number) =>
    items
      .filter(({ namespace }) => namespace === wanted)
      .map(({ data, hash, storedAt }) => ({
        data: fromBase64ToArray(data),
        hash,
        timestampMs: storedAt,
      }));
  return { groupInfo: choose(13), groupMember: choose(14), groupKeys: choose(12) };
}
