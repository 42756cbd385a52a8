/** Changes groups and communities on a local test network. */
import { beforeAll, expect, test, vi } from 'vitest';
import { networkTimings } from '../../network/network_timings';
import { SnodeNamespaces } from '../../network/storage/namespaces';
import { NetworkTime } from '../../network/storage/network_time';
import { type GroupPubkeyType, PubKey, type PubkeyType } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { share } from '../../util/testing/share';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { changeRoomDetailsTolvanV3 } from '../communities/change_details';
import { fetchCapabilitiesAndUpdateRelatedRoomsOfServerUrl } from '../communities/requests/capabilities';
import { tolvanV3AddAdmin, tolvanV3BanUser } from '../communities/requests/moderate';
import { OpenGroupData } from '../communities/rooms';
import { initGroupObject, loadGroupDumpsAndCleanup } from '../config_sync/group_objects';
import { saveDumpsToDb } from '../config_sync/save_dumps';
import { addSingleOutgoingMessage } from '../conversations/add_message';
import { ConvoHub } from '../conversations/registry';
import { PersistedJobRunner, runners } from '../jobs/runner';
import { startJobRunners } from '../jobs/start_runners';
import { toRawMessage } from '../sending/content/raw_message';
import { ClosedGroupV2VisibleMessage } from '../sending/content/visible_messages';
import { MessageSender } from '../sending/message_sender';
import { connectConversations } from '../testing/connect_conversations';
import { deleteGroupMessagesBeforeNow } from './change_details';
import { createGroup } from './create_group';
import { finishLeaving, leaveGroup } from './leave_group';

/**
 * The tests share this page and its network, so each of them creates its own groups and undoes the
 * network faults that it adds.
 */
const page = share(connectConversations, 'end');
const eve = new PubKey(`05${'0e'.repeat(32)}`);
/**
 * `beforeAll` fills `room` and `friend`. The functions below read them only when they are called,
 * so they can be defined earlier.
 */
let room: { serverUrl: string; roomId: string };
let friend: PubkeyType;

beforeAll(async () => {
  await startJobRunners();
  friend = (await page.makeId(2)) as PubkeyType;
  const { url: serverUrl, key: serverPublicKey, rooms } = page.network.plainCommunities;
  room = { serverUrl, roomId: 'lounge' };
  const conversationId = `${serverUrl}/lounge`;
  await OpenGroupData.saveV2OpenGroupRoom({ ...room, conversationId, serverPublicKey });
  await fetchCapabilitiesAndUpdateRelatedRoomsOfServerUrl(serverUrl);
  await ConvoHub.use().getOrCreateAndWait(conversationId, 'group');
  // Makes us an admin of the room, since banning, adding an admin and renaming are all done there
  // in our name.
  rooms.setRights('lounge', page.accountId, { admin: true, moderator: true, visible: true });
});

/**
 * We must be among the members, or `createGroup` throws. The friend joins as a plain member, so we
 * start as the only admin. Each call makes another group.
 */
const create = () =>
  createGroup({
    groupName: 'Choir',
    members: [friend, page.accountId],
    us: page.accountId,
    inviteAsAdmin: false,
  });

/** If an action fails, it returns false or rejects. */
const ACTIONS: Record<string, (groupPk: GroupPubkeyType) => Promise<unknown>> = {
  'create a group': create,
  'clear a group': groupPk =>
    deleteGroupMessagesBeforeNow({ groupPk, messagesWithAttachmentsOnly: false }),
  'leave a group': groupPk => leaveGroup(groupPk, 'leave'),
  'delete a group': groupPk => leaveGroup(groupPk, 'destroy'),
  'ban somebody': () => tolvanV3BanUser(eve, room, true),
  'add an admin': () => tolvanV3AddAdmin([eve], room),
  'rename a community': () => changeRoomDetailsTolvanV3(`${room.serverUrl}/lounge`, 'Bar', ''),
};

test('if no node answers, actions fail soon, and succeed when the user tries again on a working network', async () => {
  const tries = new Map<string, () => Promise<boolean>>();
  for (const [name, act] of Object.entries(ACTIONS)) {
    // Each action gets a group of its own, made while the network still works, so that leaving or
    // destroying one can't disturb the others.
    const groupPk = await create();
    // With the friend as a second admin, we may leave the group. As its last admin we would be
    // refused, and the action would fail for the wrong reason.
    await MetaGroupWrapperActions.memberSetPromotionAccepted(groupPk, friend);
    tries.set(name, async () => {
      // Turns both kinds of failure into `false`. Any other result counts as success: clearing a
      // group resolves to `undefined` and creating one to its id, and both give `true`.
      const result = await act(groupPk).catch(() => false);
      return result !== false;
    });
  }
  // Requests time out only after ten minutes, so it must be the limit for actions that ends them.
  const timeout = vi.spyOn(networkTimings, 'batchTimeout', 'get').mockReturnValue(600_000);
  const repair = page.network.faults.add({ hang: true });
  // Runs all actions at once, so the wait is as long as the slowest one and not the sum of all.
  const failed = await Promise.all([...tries.values()].map(tryOnce => tryOnce()));
  expect(failed).toEqual(failed.map(() => false));
  repair();
  timeout.mockRestore();
  // Tries again with the same groups, so a failed first try must not have left one in a state that
  // blocks the second. The name tells which action failed.
  for (const [name, tryOnce] of tries) expect(await tryOnce(), name).toBe(true);
});

test('a message that was written before the user cleared the group does not arrive if it is sent during the clearing', async () => {
  const groupPk = await create();
  const convo = ConvoHub.use().getOrThrow(groupPk);
  // One minute ago, and therefore before the cut-off that the clearing sets to the present time.
  const sentAt = Date.now() - DURATION.MINUTES;
  const { id } = await addSingleOutgoingMessage(convo, { sent_at: sentAt, body: 'a slip' });
  const slip = new ClosedGroupV2VisibleMessage({
    chatMessageParams: {
      dbMessageIdentifier: id,
      createAtNetworkTimestamp: sentAt,
      body: 'a slip',
    },
    destination: groupPk,
  });
  // Turns true when the first store request reaches the network. `when` returns true to have that
  // request held, and `times: 1` lets later ones pass.
  let isUploading = false;
  const when = () => {
    isUploading = true;
    return true;
  };
  const release = page.network.faults.hold({ on: 'store', times: 1, when });
  const clearing = deleteGroupMessagesBeforeNow({ groupPk, messagesWithAttachmentsOnly: false });
  // Sending must start while the clearing is in the middle of its upload. Without this wait, it
  // could start before the clearing has got that far.
  await expect.poll(() => isUploading).toBe(true);
  const message = toRawMessage(PubKey.cast(groupPk), slip, SnodeNamespaces.ClosedGroupMessages);
  // Not awaited here: a send that waits for the clearing, as `getCutOff` does, could not finish
  // while the store request is held. `release` has to come first.
  const sending = MessageSender.sendSingleMessage({ message });
  release();
  await expect(sending).rejects.toThrow('deleted');
  // Checks that the clearing itself succeeds, and keeps it from running on into the next test.
  await clearing;
});

test('clears a group only until now, even if our clock is a day ahead and no node has told the time yet', async () => {
  const groupPk = await create();
  // Nodes that are a day behind us look the same to this device as a clock of ours that is a day
  // ahead. The reset then drops the network time learned while creating the group.
  const correct = page.network.faults.add({ skewMs: -DURATION.DAYS });
  NetworkTime.reset();
  await deleteGroupMessagesBeforeNow({ groupPk, messagesWithAttachmentsOnly: false });
  correct();
  // Forgets the shifted time, so that later tests don't go on using it.
  NetworkTime.reset();
  const { deleteBeforeSeconds } = await MetaGroupWrapperActions.infoGet(groupPk);
  // Cut-offs are in seconds, so the milliseconds are divided by 1000. If our clock shows
  // 1,700,086,400 s, the nodes are at 1,700,000,000 s, and a cut-off above 1,699,999,990 s and up
  // to that time passes. A cut-off taken from our own clock would be 86,400 s too late.
  const timeOfNodes = (Date.now() - DURATION.DAYS) / 1000;
  expect(deleteBeforeSeconds).toBeGreaterThan(timeOfNodes - 10);
  expect(deleteBeforeSeconds).toBeLessThanOrEqual(timeOfNodes);
});

test('if leaving a group was interrupted and the other admins have left since, the group keeps its last admin', async () => {
  const groupPk = await create();
  // The friend was never promoted, so we are the only admin. Calling `finishLeaving` directly
  // stands for the job that resumes after the interruption.
  await expect(finishLeaving({ kind: 'leave', groupPk }, true)).rejects.toThrow('last admin');
  // The refusal alone is not enough: the group must not have been marked as destroyed before it.
  expect((await MetaGroupWrapperActions.infoGet(groupPk)).isDestroyed).toBe(false);
});

/** Creates a group in which we are no admin. Returns a function that counts the messages in its swarm. */
async function createAsMember() {
  const groupPk = await create();
  await MetaGroupWrapperActions.memberSetPromotionAccepted(groupPk, friend);
  const ourId = page.accountId as PubkeyType;
  // Made before our entry is replaced below, while we still have the admin key. Afterwards this
  // `authData` is what we have left to access the swarm with.
  const authData = await MetaGroupWrapperActions.makeSwarmSubAccount(groupPk, ourId);
  const secretKey = new Uint8Array();
  await UserGroupsWrapperActions.setGroup({ pubkeyHex: groupPk, authData, secretKey });
  // Saves the friend's promotion too. One of the tests frees the group's object and loads it again
  // from these dumps.
  await saveDumpsToDb(groupPk);
  const [node] = page.network.swarmOf(groupPk);
  // Reads the store of one swarm node directly and counts anew at each call. Creating the group
  // may already have left messages there, so tests compare with an earlier count.
  const countMessages = () =>
    [...node.context.messages.listAfter(groupPk, SnodeNamespaces.ClosedGroupMessages, '')].length;
  return { groupPk, countMessages };
}

test('tells the members that we leave, even if the groups were still being loaded when the user left', async () => {
  const { groupPk, countMessages } = await createAsMember();
  const count = countMessages();
  // Drops the group's object from memory, as if the application had just started and not loaded it
  // yet.
  await MetaGroupWrapperActions.free(groupPk);
  const runner = new PersistedJobRunner('GroupWorkJob');
  // Replaces the running runner with one that has not loaded its jobs, so the user's action comes
  // before loading is done.
  runners.groupWorkRunner = runner;
  // Awaiting this at once could block the test, because the loading that it may depend on starts
  // only on the next line.
  const leaving = leaveGroup(groupPk, 'leave');
  await runner.loadJobsFromDb({}, loadGroupDumpsAndCleanup());
  await leaving;
  // A notice for the members, and a request for the admins.
  expect(countMessages()).toBe(count + 2);
});

test('tells the members that we leave, even if the account was just restored and has no keys of the group yet', async () => {
  const { groupPk, countMessages } = await createAsMember();
  const count = countMessages();
  await MetaGroupWrapperActions.free(groupPk);
  // Passing `null` for the dump starts the object without saved data, so it has none of the keys
  // that the freed one had.
  await initGroupObject({ pubkeyHex: groupPk, secretKey: null }, null);
  await leaveGroup(groupPk, 'leave');
  // The same two messages as in the test above are expected, although the group's object started
  // out empty.
  expect(countMessages()).toBe(count + 2);
  // Leaving must also remove the conversation from this device, not just send the messages.
  expect(ConvoHub.use().get(groupPk)).toBeUndefined();
});
