/*
 * Checks how messages of groups and direct chats get from the swarm into the database when keys,
 * nodes or answers are late or fail. `writeToGroup` puts an encrypted message straight into a
 * node's store, a poll fetches and handles it, and `readTexts` shows what was stored. One
 * connected messenger, `page`, serves all the tests, so direct chats and the spies set in
 * `beforeAll` carry over from one test to the next, whereas the group is new for each test. A new
 * group has no keys, so `keyRekey` has to come before `writeToGroup`.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { PellamService } from '../../../../protos';
import { MultiEncryptWrapperNode } from '../../../../zuvodizu/zuvodizu_util_nodejs';
import { Data } from '../../../data/data';
import { makeTestAccount } from '../../../data/testing/test_account';
import { networkTimings } from '../../../network/network_timings';
import { SnodeNamespaces } from '../../../network/storage/namespaces';
import { NetworkTime } from '../../../network/storage/network_time';
import { createEmptyGroup } from '../../../network/storage/testing/test_group';
import { listen } from '../../../shared/events';
import { type GroupPubkeyType, PubKey, type PubkeyType } from '../../../shared/pub_key';
import { DURATION } from '../../../util/constants';
import { fromUInt8ArrayToBase64 } from '../../../util/string';
import { MetaGroupWrapperActions } from '../../../webworker/wrappers/meta_group';
import { UserGenericWrapperActions } from '../../../webworker/wrappers/user_generic';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { saveDumpsToDb } from '../../config_sync/save_dumps';
import { addSingleOutgoingMessage } from '../../conversations/add_message';
import { clearConversation } from '../../conversations/clear';
import { ConvoHub } from '../../conversations/registry';
import { resetLastHashesForConversation } from '../../conversations/reset_last_hashes';
import { GroupV2Receiver } from '../../groups/receive/control_messages/group_receiver';
import { handleGroupUpdatePromoteMessage } from '../../groups/receive/control_messages/promotion';
import { SwarmPollingGroupConfig } from '../../groups/receive/merge';
import { UserSync } from '../../jobs/user_sync';
import { deleteOrMarkAsDeletedMessages } from '../../messages/delete/delete_or_mark';
import { StoredMessages } from '../../messages/stored_messages';
import { connectMessenger } from '../../testing/connect_messenger';
import { waitForReceiving } from '../receiving_work';
import { type ConfigState, detectExpiredGroup, readConfigState } from './expired_group';
import { loadGroupIds, startSwarmPolling, stopSwarmPolling } from './poll_cycle';
import { pollOnceForKey } from './poll_key';
import { mergeMultipleRetrieveResults } from './retrieved_items';
import { getSwarmPollingInstance } from './swarm_poller';

const { DAYS, SECONDS, MINUTES } = DURATION;
const { EXPIRATION_TIMER_UPDATE } = PellamService.DataMessage.Flags;
/**
 * The number of the test account that writes in the groups. `writeToGroup` signs with this account
 * and `member` is its id, so both have to use the same number for the check of a message's source
 * to hold.
 */
const MEMBER = 2;
/**
 * How long the tests wait for a group's messages. Each group is polled every 5 to 10 s, and a busy node may
 * fail to answer the first poll.
 */
const PATIENCE = { timeout: 20_000 };

let page: Awaited<ReturnType<typeof connectMessenger>>;
let member: string;
let groupPk: GroupPubkeyType;

// Merging a group's configuration is replaced by an immediate success for the whole file, so the
// tests make the group keys themselves with `keyRekey`. The test with the hanging group changes
// this spy for a while and puts the success back at its end.
beforeAll(async () => {
  page = await connectMessenger();
  member = await page.makeId(MEMBER);
  vi.spyOn(SwarmPollingGroupConfig, 'handleGroupSharedConfigMessages').mockResolvedValue(true);
  // Pretend that the list of our groups has arrived from our swarm.
  vi.spyOn(UserGroupsWrapperActions, 'hasMerged').mockResolvedValue(true);
});
beforeEach(async () => {
  groupPk = await makeGroup();
});
// The poller is shared by the tests. Without this, polling started by one test would go on during
// the next and fetch messages there at unexpected moments.
afterEach(() => stopSwarmPolling('the test is over'));
afterAll(() => page.end());

/** Creates a group that has no keys yet. */
async function makeGroup(): Promise<GroupPubkeyType> {
  const { groupPk } = await createEmptyGroup();
  const convo = await ConvoHub.use().getOrCreateAndWait(groupPk, 'groupv2');
  // The pause between polls grows with the time since the last activity. A group active just now
  // gets the shortest one, so the tests that wait for the regular polls see its messages within
  // `PATIENCE`.
  convo.setActiveAt(Date.now());
  await convo.commit();
  return groupPk;
}

/**
 * Stores a message in the group's swarm, and returns its hash. The author's clock is ahead by `lead`
 * milliseconds.
 */
async function writeToGroup(
  body: string,
  groupUpdateMessage?: PellamService.IGroupUpdateMessage,
  lead = 0,
  flags = 0,
): Promise<string> {
  const { identityKey } = await makeTestAccount(MEMBER);
  const storedAt = Date.now();
  // The author's date and the node's date are kept apart: `sigTimestamp` goes into the encrypted
  // content, `storedAt` stays with the node. With a `lead` of 10 s, a message stored at 1,000 ms
  // claims to be from 11,000 ms.
  const sigTimestamp = storedAt + lead;
  const dataMessage = { body, groupUpdateMessage, flags };
  const { encryptedData } = MultiEncryptWrapperNode.encryptForGroup([
    {
      plaintext: PellamService.Content.encode({ sigTimestamp, dataMessage }).finish(),
      sentTimestampMs: sigTimestamp,
      senderEd25519Seed: identityKey.ed25519KeyPair.privateKey.slice(0, 32),
      groupEd25519Pubkey: groupPk,
      groupEncKey: await MetaGroupWrapperActions.keyGetEncryptionKeyHex(groupPk),
    },
  ]);
  return page.network.nodes[0].context.messages.add(groupPk, {
    namespace: 11,
    data: fromUInt8ArrayToBase64(encryptedData[0]),
    storedAt,
    expiresAt: storedAt + DAYS,
  });
}

async function readTexts(conversationId: string) {
  const { messages } = await StoredMessages.getMessagesByConversation(conversationId);
  // A message without a body still gives an entry. Comparing the whole list therefore also proves
  // that no note or other message without text was stored.
  return messages.map(message => message.get('body'));
}

test("fetches a group's messages again until the keys to decrypt them have arrived", async () => {
  const poller = getSwarmPollingInstance();
  await MetaGroupWrapperActions.keyRekey(groupPk);
  await writeToGroup('welcome');
  const getKeys = vi.spyOn(MetaGroupWrapperActions, 'keyGetAll').mockResolvedValue([]);
  // Without keys, `decryptPortion` returns null and `receiveMessages` reports an incomplete
  // result. No cursor may move past the message in any of the five polls, or the poll with keys
  // below would not find it.
  for (let poll = 0; poll < 5; poll++) await pollOnceForKey([groupPk, 'groupv2']);
  getKeys.mockRestore();
  expect(await readTexts(groupPk)).toEqual([]);

  const firstPoll = new Promise<void>(resolve => {
    poller.addGroupId(groupPk, async () => resolve());
  });
  // Occupies the group's job queue until the callback given to `addGroupId` runs. If the poll
  // waited for a job behind this one before it ran the callback, neither could end and the test
  // would time out.
  void ConvoHub.use()
    .getOrThrow(groupPk)
    .queueJob(() => firstPoll);
  await pollOnceForKey([groupPk, 'groupv2']);
  await waitForReceiving();
  expect(await readTexts(groupPk)).toEqual(['welcome']);
  const [message] = (await StoredMessages.getMessagesByConversation(groupPk)).messages;
  expect(message.get('source')).toBe(member);
});

// Erasing a group from our list of groups stands for leaving it on another device. `stuck` is
// still in the list during the first start and has to survive it. It is erased before the second
// start, when its removal fails.
test('removes a group that was left on another device, and goes on polling if the removal fails', async () => {
  const queueSync = vi.spyOn(UserSync, 'queueNewJobIfNeeded').mockResolvedValue();
  await MetaGroupWrapperActions.keyRekey(groupPk);
  const [left, stuck] = [await makeGroup(), await makeGroup()];
  await UserGroupsWrapperActions.eraseGroup(left);
  // This event would delete the text that the user may be writing in the group.
  const deleted: string[] = [];
  const stopListening = listen('chatDeleted', id => void deleted.push(id));
  loadGroupIds();
  await startSwarmPolling(true);
  // Listening ends only after the start has finished, so an event sent during the removal would
  // have been recorded.
  stopListening();
  expect(ConvoHub.use().get(left)).toBeUndefined();
  expect(deleted).toEqual([]);
  expect(ConvoHub.use().get(stuck)).toBeDefined();
  stopSwarmPolling('to start anew');

  await UserGroupsWrapperActions.eraseGroup(stuck);
  queueSync.mockRejectedValue(new Error('cannot be left'));
  // One text in a group and one direct message, because the failed removal must stop neither kind
  // of polling.
  await writeToGroup('still here');
  await page.write(MEMBER, { body: 'me too' });
  loadGroupIds();
  await startSwarmPolling(true);
  await expect.poll(() => readTexts(groupPk), PATIENCE).toEqual(['still here']);
  await expect.poll(() => readTexts(member), PATIENCE).toEqual(['me too']);
});

test('when we become an admin and old messages are fetched again, handles notices of leaving, but restores no deleted message', async () => {
  const conversation = ConvoHub.use().getOrThrow(groupPk);
  await MetaGroupWrapperActions.keyRekey(groupPk);
  const ourId = page.accountId as PubkeyType;
  // Turns us from an admin into a plain member: the entry of the group gets the data of a
  // subaccount and loses the secret key. The key is read beforehand, because the promotion below
  // needs it.
  const authData = await MetaGroupWrapperActions.makeSwarmSubAccount(groupPk, ourId);
  const { secretKey } = (await UserGroupsWrapperActions.getGroup(groupPk))!;
  const noKey = new Uint8Array();
  await UserGroupsWrapperActions.setGroup({ pubkeyHex: groupPk, authData, secretKey: noKey });
  await saveDumpsToDb(groupPk);
  const slip = await writeToGroup('a slip');
  await writeToGroup('', { memberLeftMessage: {} });
  const handleUpdate = vi.spyOn(GroupV2Receiver, 'handleGroupUpdateMessage').mockResolvedValue();
  await pollOnceForKey([groupPk, 'groupv2']);
  // Waits until the hash of the slip is recorded as seen. Deleting earlier would race with the
  // storing of the message.
  await expect.poll(() => Data.getSeenMessagesByHashList([slip])).toEqual([slip]);
  // The first deletion leaves a note in the timeline, the second one removes it.
  for (let count = 0; count < 2; count++) {
    const { messages } = await StoredMessages.getMessagesByConversation(groupPk);
    // One message in both rounds: first the slip, then the note that replaced it. The notice of
    // leaving adds none, because its handler is mocked.
    expect(messages).toHaveLength(1);
    const deletion = { deletionType: 'markDeletedThisDevice', actionContextIsUI: true } as const;
    await deleteOrMarkAsDeletedMessages({ conversation, messages, ...deletion });
  }
  // Forgets the call from the first poll but keeps the mock, so that the count below covers just
  // the messages fetched again after the promotion.
  handleUpdate.mockClear();

  const groupIdentitySeed = secretKey!.slice(0, 32);
  await handleGroupUpdatePromoteMessage({ groupIdentitySeed }, ourId, Date.now());
  await pollOnceForKey([groupPk, 'groupv2']);
  await waitForReceiving();
  expect(await readTexts(groupPk)).toEqual([]);
  expect(handleUpdate).toHaveBeenCalledOnce();
  handleUpdate.mockRestore();
});

test('when all messages of a cleared group are fetched again, stores only new texts, but still handles the notice that a member has left', async () => {
  const convo = ConvoHub.use().getOrThrow(groupPk);
  await MetaGroupWrapperActions.keyRekey(groupPk);
  await writeToGroup('old');
  await writeToGroup('', { memberLeftMessage: {} });
  // Forgetting the last hashes makes the nodes send everything again, so each call gets the old
  // messages along with the new ones.
  const poll = async () => {
    await resetLastHashesForConversation(groupPk);
    await pollOnceForKey([groupPk, 'groupv2']);
    await waitForReceiving();
    return readTexts(groupPk);
  };
  expect(await poll()).toEqual(['old']);
  // Add so many messages of ours that the last message of another member is not among the newest 100.
  // `clearConversation` must still find its date.
  for (let count = 0; count < 101; count++) {
    await addSingleOutgoingMessage(convo, { sent_at: Date.now(), body: 'ours' });
  }
  // Written before the clearing but not fetched yet. If the clearing dropped everything older than
  // its own moment, this text would be lost. The limit has to be the date of the last message
  // received from another member.
  await writeToGroup('not seen yet');
  await clearConversation(groupPk);
  const handleUpdate = vi.spyOn(GroupV2Receiver, 'handleGroupUpdateMessage').mockResolvedValue();
  expect(await poll()).toEqual(['not seen yet']);
  expect(handleUpdate).toHaveBeenCalledOnce();
  handleUpdate.mockRestore();
});

// All the cases use the same conversation, so their order matters. The fourth marks the group as
// expired, and the fifth shows that a node which has the configuration takes the mark away again.
test('marks a group as expired only if two nodes report that they do not have its configuration', async () => {
  const convo = ConvoHub.use().getOrThrow(groupPk);
  const judged: boolean[] = [];
  for (const states of [
    ['missing', 'stored'],
    ['missing'],
    ['missing', 'unknown'],
    ['missing', 'missing'],
    ['stored', 'missing'],
  ] satisfies ConfigState[][]) {
    await detectExpiredGroup(groupPk, states);
    judged.push(convo.getIsExpired03Group());
  }
  expect(judged).toEqual([false, false, false, true, false]);
  // A refused request says nothing about whether the node has the configuration, so code 401 has
  // to count as unknown and not as missing.
  const refused = [SnodeNamespaces.ClosedGroupInfo, SnodeNamespaces.ClosedGroupKeys].map(
    namespace => ({ namespace, code: 401, messages: {} }),
  );
  expect(readConfigState([], refused)).toBe('unknown');
});

test('mergeMultipleRetrieveResults puts a message before its deletion, even if one node has only the deletion', () => {
  const item = { namespace: SnodeNamespaces.Default, data: 'AA==', expiration: 1 };
  const message = { ...item, hash: 'message', storedAt: 1 };
  const deletion = { ...item, hash: 'deletion', storedAt: 2 };
  // Joining the answers in this order and dropping repeats would give the deletion first. The
  // expected result puts `storedAt` 1 before 2 and contains the deletion once.
  const answers = [[deletion], [message, deletion]];
  const merged = mergeMultipleRetrieveResults([SnodeNamespaces.Default], answers);
  expect(merged).toEqual([message, deletion]);
});

test('a group whose poll hangs delays neither direct messages nor other groups', async () => {
  await MetaGroupWrapperActions.keyRekey(groupPk);
  const stuck = await makeGroup();
  const merge = vi.mocked(SwarmPollingGroupConfig.handleGroupSharedConfigMessages);
  // The merge for `stuck` returns a promise that never settles, while other groups get true at
  // once.
  merge.mockImplementation(async (_messages, id) => id !== stuck || new Promise(() => {}));
  loadGroupIds();
  // Not awaited, because the start might itself wait for the hanging poll. The messages are
  // written only once the merge for `stuck` has been called, so they really meet a hanging poll.
  void startSwarmPolling(true);
  await vi.waitFor(() => expect(merge).toHaveBeenCalledWith([], stuck), PATIENCE);
  await writeToGroup('to the group');
  await page.write(MEMBER, { body: 'to us' });
  await expect.poll(() => readTexts(groupPk), PATIENCE).toEqual(['to the group']);
  // The chat with this member is shared with an earlier test and may already hold its text, hence
  // `toContain`.
  await expect.poll(() => readTexts(member), PATIENCE).toContain('to us');
  merge.mockResolvedValue(true);
});

test('a node that hangs delays neither messages nor the next poll, which handles its late answer', async () => {
  // Ten minutes, so that the held request is not given up while the test runs.
  const timeout = vi.spyOn(networkTimings, 'retrieveTimeout', 'get').mockReturnValue(600_000);
  const { faults, requests } = page.network;
  const friend = await page.makeId(4);
  const { length } = requests;
  const answer = faults.hold({ on: 'retrieve', times: 1 });
  await page.write(4, { body: 'one' });
  await page.poll();
  expect(await readTexts(friend)).toEqual(['one']);

  const findPolls = () =>
    requests.slice(length).filter(({ requests: [first] = [] }) => first?.method === 'retrieve');
  // A request without a status is still waiting for its answer. Exactly one is expected, as the
  // fault holds a single request.
  const [late, ...others] = findPolls().filter(({ status }) => !status);
  expect(others).toEqual([]);
  for (let count = 0; count < 5; count++) await page.poll();
  // After five more polls, the hanging node must have received no second request.
  expect(findPolls().filter(({ at }) => at === late.at)).toEqual([late]);

  // Only the late answer contains the second message.
  await page.write(4, { body: 'two' });
  answer();
  // The answer has to be complete before the next fault is added, which could otherwise empty it
  // too. From then on nodes deliver no messages, so 'two' can come only from the late answer.
  await expect.poll(() => late.status).toBe(200);
  const deliver = faults.add({ on: 'retrieve', withhold: 'all' });
  const poll = async () => {
    await page.poll();
    return readTexts(friend);
  };
  await expect.poll(poll).toEqual(['one', 'two']);
  deliver();
  timeout.mockRestore();
});

test('asks a node again after a late answer, so that messages arrive although the other nodes fail', async () => {
  const { faults, requests, swarmOf } = page.network;
  const [{ key: slow }, ...others] = swarmOf(page.us);
  const friend = await page.makeId(4);
  const answer = faults.hold({ at: slow, on: 'retrieve' });
  const findLate = () =>
    requests.find(
      ({ at, status, requests: [first] = [] }) =>
        at === slow && !status && first?.method === 'retrieve',
    );
  // A poll need not ask the slow node, so polling is repeated until a request to it is waiting.
  while (!findLate()) await page.poll();
  const late = findLate();
  answer();
  await expect.poll(() => late?.status).toBe(200);

  // Written after the late answer, which therefore cannot contain it. With the other nodes
  // failing, only a new request to the slow node can bring this text.
  await page.write(4, { body: 'three' });
  const repairs = others.map(({ key }) => faults.add({ at: key, on: 'retrieve', status: 500 }));
  const poll = async () => {
    await page.poll();
    return readTexts(friend);
  };
  await expect.poll(poll).toContain('three');
  for (const repair of repairs) repair();
});

test('polls quiet groups less often', async () => {
  const poller = getSwarmPollingInstance();
  const convo = ConvoHub.use().getOrThrow(groupPk);
  const pubkey = PubKey.cast(groupPk);
  // Only the date is faked. Real timers keep running, so that waiting code still works, and `now`
  // stays the same throughout the calculations.
  vi.useFakeTimers({ toFake: ['Date'] });
  const now = Date.now();
  for (const [age, pause] of [
    [2 * DAYS, 5 * SECONDS],
    [2 * DAYS + 1, MINUTES],
    [7 * DAYS, MINUTES],
    [7 * DAYS + 1, 2 * MINUTES],
    [now, 2 * MINUTES],
  ]) {
    convo.setActiveAt(NetworkTime.now() - age);
    // For a pause of 5 s, a poll exactly 5,000 ms ago makes the group due, and one 4,999 ms ago
    // does not.
    const isDue = (lastPolledTimestamp: number) =>
      poller.getTimeToNextPoll({ pubkey, lastPolledTimestamp }) === 0;
    // The last of these three times is in the future, because the clock was set back after the poll.
    expect([now - pause, now - pause + 1, now + 1].map(isDue)).toEqual([true, false, true]);
  }
  poller.addGroupId(groupPk);
  const isDueAfter = (messages: number) => {
    poller.updateLastPollTimestampForPubkey(groupPk, messages);
    return poller.getTrackedGroups().map(entry => poller.getTimeToNextPoll(entry) === 0);
  };
  // The group was just polled and is quiet, so after 94 messages it has to wait. From 95 messages
  // on, it is due again at once. The lists with one entry also show that no other group is
  // tracked.
  expect([94, 95].map(isDueAfter)).toEqual([[false], [true]]);
  vi.useRealTimers();
});

test('deletes a message of a group on request, even if the clock of its author is ahead', async () => {
  await MetaGroupWrapperActions.keyRekey(groupPk);
  const poll = async () => {
    await pollOnceForKey([groupPk, 'groupv2']);
    await waitForReceiving();
    return readTexts(groupPk);
  };
  // The message claims a date 10 s ahead, so the deletion written next has an earlier date than
  // its target. It must still take effect, as it names the message by its hash.
  const hash = await writeToGroup('a slip', undefined, 10 * SECONDS);
  expect(await poll()).toEqual(['a slip']);
  await writeToGroup('', { deleteMemberContent: { messageHashes: [hash] } });
  expect(await poll()).not.toContain('a slip');
});

test('counts only answered polls, so that the configuration is uploaded again after a month without an answer', async () => {
  // This spy only counts and still calls the real method. `askNode` gets to `activeHashes` only
  // after the retrieval has succeeded, so with every storage request failing there must be no
  // call.
  const countPoll = vi.spyOn(UserGenericWrapperActions, 'activeHashes');
  const answer = page.network.faults.add({ on: 'storage', status: 500 });
  await page.poll();
  expect(countPoll).not.toHaveBeenCalled();
  answer();
  await page.poll();
  expect(countPoll).toHaveBeenCalled();
});

test('ignores a change of the timer by a member of a group who is no admin', async () => {
  await MetaGroupWrapperActions.keyRekey(groupPk);
  await writeToGroup('', undefined, 0, EXPIRATION_TIMER_UPDATE);
  // A plain text in the same poll proves that messages were handled. A stored timer change would
  // appear as a second entry.
  await writeToGroup('a text');
  await pollOnceForKey([groupPk, 'groupv2']);
  await waitForReceiving();
  expect(await readTexts(groupPk)).toEqual(['a text']);
});

test('does not store a message whose deletion has arrived with an earlier poll', async () => {
  await MetaGroupWrapperActions.keyRekey(groupPk);
  const FRIEND = 3;
  const friend = await page.makeId(FRIEND);
  // The request to unsend names its message by author and time. The message sent later has to
  // carry this same time, or the two would not match.
  const sentAt = Date.now();
  await page.send(FRIEND, [{ unsendRequest: { timestamp: sentAt, author: friend } }]);
  const hash = await writeToGroup('a slip');
  const deletion = { deleteMemberContent: { messageHashes: [hash] } };
  await writeToGroup('', deletion);
  // Removes just the slip from a node's answer, so that the first poll brings its deletion alone.
  const withhold = ({ messages, ...rest }: { messages?: Array<{ hash: string }> }) => ({
    ...rest,
    messages: messages?.filter(message => message.hash !== hash),
  });
  const deliver = page.network.faults.add({ on: 'retrieve', change: withhold });
  const poll = async () => {
    await page.poll();
    await pollOnceForKey([groupPk, 'groupv2']);
    await waitForReceiving();
  };
  await poll();
  deliver();

  // The cursor already stands at the deletion, which was stored after the slip. Without the reset,
  // the nodes would not send the slip any more and the test would prove nothing.
  await resetLastHashesForConversation(groupPk);
  await writeToGroup('to stay');
  const [slip, later] = ['a slip', 'to stay'].map(body => ({ dataMessage: { body } }));
  await page.send(FRIEND, [{ ...slip, sentAt }, later]);
  await poll();
  expect([await readTexts(groupPk), await readTexts(friend)]).toEqual([['to stay'], ['to stay']]);
});
