import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { PellamService } from '../../../protos';
import { ConfigDumpData } from '../../data/config_dump';
import { Data } from '../../data/data';
import { SnodeNamespaces } from '../../network/storage/namespaces';
import { NetworkTime } from '../../network/storage/network_time';
import { listen } from '../../shared/events';
import type { GroupUpdateChange } from '../../shared/message_records';
import type { GroupPubkeyType, PubkeyType } from '../../shared/pub_key';
import { DURATION } from '../../util/constants';
import { sleepFor } from '../../util/promise';
import { share } from '../../util/testing/share';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { addSingleIncomingMessage } from '../conversations/add_message';
import { ConvoHub } from '../conversations/registry';
import { deleteGroup } from '../conversations/remove/group';
import { GroupInvite } from '../jobs/group_invite';
import { GroupSync } from '../jobs/group_sync';
import { RunJobResult } from '../jobs/job';
import { runners } from '../jobs/runner';
import { startJobRunners } from '../jobs/start_runners';
import { StoredMessages } from '../messages/stored_messages';
import { innerHandleSwarmContentMessage } from '../receiving/content/handle_content';
import { SwarmDecodedEnvelope } from '../receiving/envelopes';
import { getSwarmPollingInstance } from '../receiving/polling/swarm_poller';
import { waitForReceiving } from '../receiving/receiving_work';
import { MessageSender } from '../sending/message_sender';
import { startConversations } from '../testing/start_conversations';
import { announcePromotion } from './announce_promotion';
import { changeGroupName, deleteGroupMessagesBeforeNow } from './change_details';
import { changeGroupMembers, finishAddition } from './change_members';
import { createGroup, finishCreation } from './create_group';
import { debounceFailedStateForMember } from './failed_invites';
import { ClosedGroup } from './notices';
import { handleMemberLeftMessage, inviteResponseReceived } from './receive/answers';
import { handleGroupUpdatePromoteMessage } from './receive/control_messages/promotion';
import { handleUserGroupUpdate } from './user_group_update';

const page = share(startConversations, 'end');
let friend: PubkeyType;

beforeAll(async () => {
  await startJobRunners();
  friend = (await page.makeId(2)) as PubkeyType;
});
afterEach(() => vi.restoreAllMocks());

const answerPushes = (result: RunJobResult) =>
  vi.spyOn(GroupSync, 'pushChangesToGroupSwarmIfNeeded').mockResolvedValue(result);

const create = (): Promise<GroupPubkeyType> =>
  createGroup({
    groupName: 'Choir <3',
    members: [friend, page.accountId, friend],
    us: page.accountId,
    inviteAsAdmin: false,
  });

/** Handles a message of our friend in the group, as if a poll had returned it. */
async function receive(groupPk: GroupPubkeyType, body: string, sentAt = Date.now()): Promise<void> {
  const decodedEnvelope = new SwarmDecodedEnvelope({
    ...{ id: body, source: groupPk, senderIdentity: friend, messageHash: body },
    ...{ sentAtMs: sentAt, receivedAtMs: sentAt, messageExpirationFromRetrieve: null },
    contentDecrypted: PellamService.Content.encode({ dataMessage: { body } }).finish(),
    swarmOrigin: {
      ...{ swarmPublicKey: groupPk, namespace: SnodeNamespaces.ClosedGroupMessages },
      ...{ rawData: new Uint8Array(), storedAtMs: sentAt },
    },
  });
  await innerHandleSwarmContentMessage({ decodedEnvelope });
  await waitForReceiving();
}

test('if a new group cannot be stored on the network, removes it here and reports the failure once', async () => {
  answerPushes(RunJobResult.RetryJobIfPossible);
  const notices: string[] = [];
  const stop = listen('notice', ({ id }) => notices.push(id));
  await expect(create()).rejects.toThrow('failed to pushChangesToGroupSwarmIfNeeded');
  stop();
  expect(notices).toEqual(['groupCreateFailed']);
  expect(await UserGroupsWrapperActions.getAllGroups()).toEqual([]);
  expect(
    ConvoHub.use()
      .getConversations()
      .filter(convo => convo.isClosedGroupV2()),
  ).toEqual([]);
  const dumps = await ConfigDumpData.getAllDumpsWithoutData();
  expect(dumps.filter(({ publicKey }) => publicKey.startsWith('03'))).toEqual([]);
});

test('finishes creating a group after an interruption, without restoring a deleted group or the old name of a renamed one', async () => {
  answerPushes(RunJobResult.Success);
  const groupPk = await create();
  await changeGroupName({ groupPk, newName: 'Band', newDescription: '' });
  const groups = await UserGroupsWrapperActions.getAllGroups();
  const { joinedAtSeconds } = groups.find(({ pubkeyHex }) => pubkeyHex === groupPk)!;
  const members = [friend, page.accountId as PubkeyType];
  const changedAt = joinedAtSeconds * 1000;
  const creation = { groupName: 'Choir <3', members, changedAt, inviteAsAdmin: false };
  let work: Parameters<typeof finishCreation>[0] = { kind: 'create', ...creation };
  const finish = () =>
    finishCreation(work, true, async saved => {
      work = saved;
    });
  await finish();
  expect(await UserGroupsWrapperActions.getAllGroups()).toHaveLength(groups.length);
  expect((await MetaGroupWrapperActions.infoGet(groupPk)).name).toBe('Band');

  // Another of our devices has deleted the group.
  await UserGroupsWrapperActions.eraseGroup(groupPk);
  await finish();
  expect(await UserGroupsWrapperActions.getAllGroups()).toHaveLength(groups.length - 1);
});

test('if we leave a group and are invited again while a device is off, that device shows the invitation', async () => {
  answerPushes(RunJobResult.Success);
  const groupPk = await create();
  const convo = ConvoHub.use().getOrThrow(groupPk);
  await addSingleIncomingMessage(convo, { source: friend, sent_at: 5, body: 'la' });
  const expiresAt = Date.now() + DURATION.DAYS;
  await Data.saveSeenMessageHashes([{ hash: 'la', expiresAt, conversationId: groupPk }]);
  const group = await UserGroupsWrapperActions.setGroup({
    pubkeyHex: groupPk,
    invitePending: true,
  });
  await handleUserGroupUpdate(group!);
  expect(convo.isApproved()).toBe(false);
  expect(await Data.getMessageCountByType(groupPk, 'incoming')).toBe(0);
  // After the user has accepted, the group's messages arrive again, as on the other device.
  expect(await Data.getSeenMessagesByHashList(['la'])).toEqual([]);
});

test('stays in a group that we have joined if another device of ours receives the old invitation later', async () => {
  answerPushes(RunJobResult.Success);
  const groupPk = await create();
  const convo = ConvoHub.use().getOrThrow(groupPk);
  await handleUserGroupUpdate((await UserGroupsWrapperActions.getGroup(groupPk))!);
  await addSingleIncomingMessage(convo, { source: friend, sent_at: 5, body: 'la' });
  const group = await UserGroupsWrapperActions.setGroup({
    pubkeyHex: groupPk,
    invitePending: true,
  });
  await handleUserGroupUpdate(group!);
  expect(convo.isApproved()).toBe(true);
  expect(await Data.getMessageCountByType(groupPk, 'incoming')).toBe(1);
  expect((await UserGroupsWrapperActions.getGroup(groupPk))?.invitePending).toBe(false);
});

test('a group does not appear again if its last messages are handled only after we have left it', async () => {
  answerPushes(RunJobResult.Success);
  const groupPk = await create();
  await receive(groupPk, 'before');
  expect(await Data.getMessageCountByType(groupPk, 'incoming')).toBe(1);
  await deleteGroup(groupPk, { deletionType: 'doNotKeep' });
  await receive(groupPk, 'after');
  expect(ConvoHub.use().get(groupPk)).toBeUndefined();
});

test('shows a notice about a group only once if it arrives twice, but shows two different notices with the same time', async () => {
  answerPushes(RunJobResult.Success);
  const convo = ConvoHub.use().getOrThrow(await create());
  const received = { sender: friend, messageHash: '' };
  const notice = { convo, sentAt: 7, expireUpdate: null, received };
  const add = (diff: GroupUpdateChange) => ClosedGroup.addUpdateMessage({ ...notice, diff });
  const kicked = { type: 'kicked' as const, kicked: [friend] };
  const ours = { convo, sentAt: 7, expireUpdate: null, diff: { type: 'avatarChange' as const } };
  const rows = await Promise.all([add(kicked), add(kicked), add({ type: 'avatarChange' })]);
  for (let i = 0; i < 2; i++) rows.push(await ClosedGroup.addUpdateMessage(ours));
  expect(new Set(rows.map(({ id }) => id)).size).toBe(3);
});

test('if adding members to a group was interrupted, finishes it later without sending the same notice twice', async () => {
  const push = answerPushes(RunJobResult.Success);
  const groupPk = await create();
  push.mockClear();
  const member = (await page.makeId(6)) as PubkeyType;
  const members = { withHistory: [friend], withoutHistory: [member] };
  const finish = () => finishAddition({ kind: 'add', groupPk, ...members, changedAt: 1000 });
  await finish();
  await finish();
  const { messages } = await StoredMessages.getMessagesByConversation(groupPk);
  const row = messages.find(message => message.get('group_update')?.joinedWithHistory);
  await row?.set({ sent: true }).commit();
  await finish();
  const counts = push.mock.calls.map(([{ extraStoreRequests }]) => extraStoreRequests?.length);
  expect(counts).toEqual([2, 2, 1]);
});

test('a promotion or an interrupted change that is handled late does not move the group down in the list of chats', async () => {
  answerPushes(RunJobResult.Success);
  const groupPk = await create();
  const convo = ConvoHub.use().getOrThrow(groupPk);
  const now = Date.now();
  convo.setActiveAt(now);
  const changedAt = now - DURATION.HOURS;
  const { secretKey } = (await UserGroupsWrapperActions.getGroup(groupPk))!;
  const promotion = { name: 'Choir', groupIdentitySeed: secretKey!.slice(0, 32) };
  await handleGroupUpdatePromoteMessage(promotion, friend, changedAt);
  expect(convo.getActiveAt()).toBe(now);
  const members = { withHistory: [], withoutHistory: [friend] };
  await finishAddition({ kind: 'add', groupPk, ...members, changedAt });
  expect(convo.getActiveAt()).toBe(now);
});

test('the notice of a promotion disappears like the messages of the group', async () => {
  answerPushes(RunJobResult.Success);
  vi.spyOn(MessageSender, 'sendEncryptedDataToSnode').mockResolvedValue(null);
  const groupPk = await create();
  const convo = ConvoHub.use().getOrThrow(groupPk);
  convo.setExpirationArgs({ mode: 'deleteAfterSend', expireTimer: 60 });
  const { secretKey } = (await UserGroupsWrapperActions.getGroup(groupPk))!;
  const sentAt = Date.now();
  await announcePromotion({ groupPk, member: friend, secretKey: secretKey!, sentAt });
  const { messages } = await StoredMessages.getMessagesByConversation(groupPk);
  const notice = messages.find(message => message.get('group_update')?.promoted);
  expect(notice?.get('expires_at')).toBe(sentAt + DURATION.MINUTES);
});

test("if clearing a group for everyone fails, restores the group's configuration, so that members keep their messages, including those that have arrived meanwhile", async () => {
  answerPushes(RunJobResult.Success);
  const groupPk = await create();
  // A message arrives while the change is being uploaded.
  let arrival: Promise<void> | undefined;
  answerPushes(RunJobResult.Success).mockImplementation(async () => {
    arrival = receive(groupPk, 'still here', Date.now() - DURATION.MINUTES);
    await sleepFor(100);
    return RunJobResult.RetryJobIfPossible;
  });
  vi.spyOn(NetworkTime, 'isKnown').mockReturnValue(true);
  const clearing = { groupPk, messagesWithAttachmentsOnly: false };
  await expect(deleteGroupMessagesBeforeNow(clearing)).rejects.toThrow('failed to send');
  expect((await MetaGroupWrapperActions.infoGet(groupPk)).deleteBeforeSeconds).toBeNull();
  await arrival;
  expect(await Data.getMessageCountByType(groupPk, 'incoming')).toBe(1);
});

test('ignores that a member has joined or left if an admin has invited or promoted this member since', async () => {
  answerPushes(RunJobResult.Success);
  const groupPk = await create();
  const getStatus = async () =>
    (await MetaGroupWrapperActions.memberGet(groupPk, friend))?.memberStatus;
  const leave = (leftAtMs: number) =>
    handleMemberLeftMessage({ groupPk, memberLeft: friend, leftAtMs });
  const answer = (answeredAtMs: number) =>
    inviteResponseReceived({ groupPk, member: friend, answeredAtMs });

  await answer(Date.now() - 120_000);
  expect(await getStatus()).toBe('INVITE_NOT_SENT');
  await answer(Date.now());
  await leave(Date.now() - 60_000);
  expect(await getStatus()).toBe('INVITE_ACCEPTED');
  await MetaGroupWrapperActions.memberSetPromoted(groupPk, friend);
  await answer(Date.now());
  expect(await getStatus()).toBe('PROMOTION_NOT_SENT');
  await leave(Date.now() + 1000);
  await answer(Date.now());
  expect(await getStatus()).toBe('REMOVED_MEMBER');
});

test("plans the invitation of a new member if the swarm can't be reached, and shows no error if they are removed before it is sent", async () => {
  answerPushes(RunJobResult.Success);
  const groupPk = await create();
  answerPushes(RunJobResult.RetryJobIfPossible);
  const member = (await page.makeId(5)) as PubkeyType;
  const change = { groupPk, addMembersWithHistory: [], alsoRemoveMessages: false };
  const add = { ...change, addMembersWithoutHistory: [member], removeMembers: [] };
  await changeGroupMembers(add);
  const jobs = runners.groupInviteJobRunner.getScheduledJobs();
  expect(jobs).toContainEqual(expect.objectContaining({ groupPk, member }));

  await changeGroupMembers({ ...change, addMembersWithoutHistory: [], removeMembers: [member] });
  const notices: string[] = [];
  const stop = listen('notice', ({ id }) => notices.push(id));
  const job = new GroupInvite.GroupInviteJob({ groupPk, member, inviteAsAdmin: false });
  // Pretend that a poll of the group has just ended, with 0 messages. Otherwise the job would poll the group
  // first.
  getSwarmPollingInstance().updateLastPollTimestampForPubkey(groupPk, 0);
  vi.useFakeTimers();
  expect(await job.runJob()).toBe(RunJobResult.Success);
  vi.advanceTimersByTime(10_000);
  vi.useRealTimers();
  stop();
  expect(notices).toEqual([]);
});

test('shows a single error message if several invitations to a group fail shortly after each other', async () => {
  answerPushes(RunJobResult.Success);
  const groupPk = await create();
  const others = (await Promise.all([3, 4].map(page.makeId))) as PubkeyType[];
  const texts: string[] = [];
  const stop = listen('notice', ({ description }) => texts.push(description));
  vi.useFakeTimers();
  const report = (failed: boolean, ...members: PubkeyType[]) => {
    for (const member of members) debounceFailedStateForMember(groupPk, member, failed);
    vi.advanceTimersByTime(4000);
  };
  report(true, friend);
  report(true, ...others);
  report(false, friend);
  report(true, friend);
  report(false, friend);
  vi.useRealTimers();
  stop();
  expect(texts).toEqual([
    expect.stringMatching(/^Failed to invite \S+ and \S+ to <b>Choir &lt;3<\/b>$/),
  ]);
});
