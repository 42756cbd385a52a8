/*
 * Checks what remains after groups, blinded chats and contacts are deleted, and that a failed
 * group deletion leaves no trace. Each test starts with a new group that has a key, a second admin
 * and one incoming message. The group tests run deleteGroup and compare the snapshot from look()
 * with UNTOUCHED or GONE. Answers of the swarm are set per test through the spies `send` and
 * `push`, and a plain set records which groups are polled.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { Data } from '../../../data/data';
import { NetworkTime } from '../../../network/storage/network_time';
import { createEmptyGroup } from '../../../network/storage/testing/test_group';
import { listen } from '../../../shared/events';
import type { GroupPubkeyType } from '../../../shared/pub_key';
import { sleepFor } from '../../../util/promise';
import { share } from '../../../util/testing/share';
import { ContactsWrapperActions } from '../../../webworker/wrappers/contacts';
import { ConvoInfoVolatileWrapperActions } from '../../../webworker/wrappers/convo_info_volatile';
import { MetaGroupWrapperActions } from '../../../webworker/wrappers/meta_group';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import { GroupSync } from '../../jobs/group_sync';
import { RunJobResult } from '../../jobs/job';
import { UserSync } from '../../jobs/user_sync';
import { wasDeletedSince } from '../../receiving/content/drop_rules';
import { loadGroupIds } from '../../receiving/polling/poll_cycle';
import { getSwarmPollingInstance } from '../../receiving/polling/swarm_poller';
import { swarmProgress } from '../../receiving/polling/swarm_progress';
import { MessageSender } from '../../sending/message_sender';
import { startConversations } from '../../testing/start_conversations';
import { addSingleIncomingMessage } from '../add_message';
import { ConvoHub } from '../registry';
import { deleteGroup } from './group';
import { delete1o1 } from './private_chat';

type DeleteOptions = Parameters<typeof deleteGroup>[1];

const LEAVE: DeleteOptions = {
  deletionType: 'doNotKeep',
  sendLeaveMessage: true,
};
/**
 * The group has a second admin, so only the force flag makes tellOthers destroy it. No leave
 * message is sent, which keeps `send` out of these cases.
 */
const DESTROY = { ...LEAVE, sendLeaveMessage: false, forceDestroyForAllMembers: true };

const page = share(startConversations, 'end');
let other: string;
let groupPk: GroupPubkeyType;
/**
 * Mirrors the poller's list of groups: the mocks in beforeAll add and delete ids here. This shows
 * that a failed deletion puts the group back.
 */
const polled = new Set<string>();
const send = vi.spyOn(MessageSender, 'sendEncryptedDataToSnode');
const push = vi.spyOn(GroupSync, 'pushChangesToGroupSwarmIfNeeded');

beforeAll(async () => {
  other = await page.makeId(2);
  const poller = getSwarmPollingInstance();
  vi.spyOn(poller, 'addGroupId').mockImplementation(id => void polled.add(String(id)));
  vi.spyOn(poller, 'removePubkey').mockImplementation(id => void polled.delete(String(id)));
  vi.spyOn(swarmProgress, 'resetLastHashesForConversation').mockResolvedValue();
  vi.spyOn(UserSync, 'queueNewJobIfNeeded').mockResolvedValue();
});

/** Creates a group with us and another admin. */
beforeEach(async () => {
  ({ groupPk } = await createEmptyGroup());
  await MetaGroupWrapperActions.infoSet(groupPk, { name: 'Choir' });
  // Without a key, hasKeys would return false and deleteGroup would poll the group before doing
  // anything else.
  await MetaGroupWrapperActions.keyRekey(groupPk);
  await MetaGroupWrapperActions.memberConstructAndSet(groupPk, other as never);
  // Makes the other member an admin, so that readOurRole doesn't report us as the last one and
  // leaving alone does not destroy the group.
  await MetaGroupWrapperActions.memberSetPromotionAccepted(groupPk, other as never);
  const convo = await ConvoHub.use().getOrCreateAndWait(groupPk, 'groupv2');
  convo.setActiveAt(1);
  await convo.commit();
  await addSingleIncomingMessage(convo, { source: other, sent_at: 5, body: 'la' });
  polled.add(groupPk);
});
// This clears the recorded calls but keeps the implementations set in beforeAll. Otherwise
// `send.mock.calls[0]` and the check that `push` was not called would see calls of earlier tests.
afterEach(() => vi.clearAllMocks());

/**
 * Builds one result per sub-request: answer(200, 400) means that the first was stored and the
 * second was refused.
 */
const answer = (...codes: number[]) => codes.map(code => ({ code, body: {} }));

/** Returns what this device still stores of the group. */
async function look() {
  // A completed deletion frees the group's wrapper, so infoGet rejects and isDestroyed becomes
  // undefined, as in GONE.
  const info = await MetaGroupWrapperActions.infoGet(groupPk).catch(() => null);
  const group = await UserGroupsWrapperActions.getGroup(groupPk);
  const messages = await Data.getMessageCountByType(groupPk, 'incoming');
  return {
    hasChat: ConvoHub.use().get(groupPk) !== undefined,
    messages,
    isPolled: polled.has(groupPk),
    isDestroyed: info?.isDestroyed,
    isInConfig: group !== null,
  };
}
const UNTOUCHED = {
  hasChat: true,
  messages: 1,
  isPolled: true,
  isDestroyed: false,
  isInConfig: true,
};
const GONE = {
  hasChat: false,
  messages: 0,
  isPolled: false,
  isDestroyed: undefined,
  isInConfig: false,
};

test('deleteGroup changes nothing if the other members could not be notified', async () => {
  // Two messages are sent, so only two codes of 200 count as success. No answer, an empty one and
  // a single 200 fail on the number of results, [200, 400] fails on its second code.
  for (const codes of [null, [], [200], [200, 400], [500]]) {
    send.mockResolvedValueOnce(codes && answer(...codes));
    await expect(deleteGroup(groupPk, LEAVE)).rejects.toThrow('Failed to send our leaving message');
    expect(await look()).toEqual(UNTOUCHED);
  }
  // The destruction has already been applied locally when the push reports this. That isDestroyed
  // is false again shows that destroyGroup restored the earlier dump.
  push.mockResolvedValueOnce(RunJobResult.RetryJobIfPossible);
  await expect(deleteGroup(groupPk, DESTROY)).rejects.toThrow('Failed to destroyGroupDetails');
  expect(await look()).toEqual(UNTOUCHED);

  // With the wrapper gone there are no keys, so deleteGroup polls first, and the error of that
  // poll ends it before the deletion is queued. isDestroyed is undefined only because there is
  // nothing to read it from.
  await MetaGroupWrapperActions.free(groupPk);
  await expect(deleteGroup(groupPk, DESTROY)).rejects.toThrow('could not be polled');
  expect(await look()).toEqual({ ...UNTOUCHED, isDestroyed: undefined });
});

test('deletes a group that we leave, even if its admins have removed us already', async () => {
  // A single 401 is enough, although two results would be expected otherwise: leaveClosedGroup
  // looks for a 401 before it compares the numbers.
  send.mockResolvedValueOnce(answer(401));
  const removed: string[] = [];
  const ends = [
    listen('chatDeleted', id => void removed.push(`text for ${id}`)),
    listen('conversationsRemoved', ids => void removed.push(...ids)),
  ];
  await deleteGroup(groupPk, LEAVE);
  for (const end of ends) end();
  // The order matters as well: chatDeleted is told before the conversation itself is removed.
  expect([await look(), removed]).toEqual([GONE, [`text for ${groupPk}`, groupPk]]);
  const [{ sortedSubRequests }] = send.mock.calls[0];
  expect(sortedSubRequests).toHaveLength(2);
  // The group is not destroyed, since it has another admin.
  expect(push).not.toHaveBeenCalled();
  expect(await ConvoInfoVolatileWrapperActions.getGroup(groupPk)).toBeNull();
});

test('if a poll reports the end of a group while the user deletes it for everyone, nothing remains of it', async () => {
  const { setGroup } = UserGroupsWrapperActions;
  const save = vi.spyOn(UserGroupsWrapperActions, 'setGroup');
  // Slows down the save with a name that keepEmpty makes. If the poll's deletion ran as a separate
  // one, this late save could bring the erased entry back.
  save.mockImplementation(async group => {
    if (group.name) await sleepFor(100);
    return setGroup(group);
  });
  let polled: Promise<void> | undefined;
  // Starts the second deletion in the middle of the first, whose id 'doNotKeep' is still in the
  // queue, so deleteGroup uses that id for both. Don't await it here, as the first deletion is
  // itself waiting for this push.
  push.mockImplementationOnce(async () => {
    polled = deleteGroup(groupPk, { deletionType: 'keepAsDestroyed' });
    return RunJobResult.Success;
  });
  await deleteGroup(groupPk, DESTROY);
  await polled;
  save.mockRestore();
  expect(await look()).toEqual(GONE);
});

test.each(['keepAsKicked', 'keepAsDestroyed'] as const)(
  'after a group has ended for us, keeps its name, deletes our keys and no longer polls it (%s)',
  async deletionType => {
    // Neither announcement option is set, so nothing is sent to the group and only the local state
    // changes.
    await deleteGroup(groupPk, { deletionType });
    expect(await look()).toEqual({ ...GONE, hasChat: true, isInConfig: true });
    const isKicked = deletionType === 'keepAsKicked';
    const group = await UserGroupsWrapperActions.getGroup(groupPk);
    expect(group).toMatchObject({ name: 'Choir', secretKey: null, authData: null });
    expect([group?.kicked, group?.destroyed]).toEqual([isKicked, !isKicked]);
    expect(ConvoHub.use().get(groupPk)?.isKickedFromGroup()).toBe(isKicked);
    // Loading the ids of the groups to poll must not bring back one that has ended.
    loadGroupIds();
    expect(polled.has(groupPk)).toBe(false);
  },
);

test('wasDeletedSince recognises the old messages of a deleted chat with a community member', async () => {
  const blindedId = `15${'cd'.repeat(32)}`;
  const convo = await ConvoHub.use().getOrCreateAndWait(blindedId, 'private');
  const sentAt = NetworkTime.now() - 1000;
  await addSingleIncomingMessage(convo, { source: blindedId, sent_at: sentAt, body: 'hello' });
  expect(await wasDeletedSince(blindedId, sentAt)).toBe(false);
  await delete1o1(blindedId, { keepMessages: false });
  expect(await wasDeletedSince(blindedId, sentAt)).toBe(true);
  // The limit is the date of the deleted message, not the moment of deletion about a second later.
  // A message dated one millisecond after it is still accepted.
  expect(await wasDeletedSince(blindedId, sentAt + 1)).toBe(false);
});

test('ignores the deletion of a contact if its date is in the future', async () => {
  // One day ahead, in seconds. Taken at face value, this date would make every message sent until
  // tomorrow count as deleted.
  const tomorrow = NetworkTime.nowSeconds() + 86_400;
  vi.spyOn(ContactsWrapperActions, 'getTimes').mockResolvedValueOnce({
    deletedAtSeconds: tomorrow,
    hiddenAtSeconds: tomorrow,
    blockedAtSeconds: 0,
    unblockedAtSeconds: 0,
  });
  expect(await wasDeletedSince(other, NetworkTime.now())).toBe(false);
});

test('deleting a contact removes the nickname, the approval and the record in the configuration', async () => {
  const convo = await ConvoHub.use().getOrCreateAndWait(other, 'private');
  convo.setActiveAt(NetworkTime.now());
  await convo.setNickname('Ben');
  await convo.setIsApproved(true);
  // justHidePrivate is true by default, so this only hides the contact: the priority becomes -1
  // and the approval stays.
  await delete1o1(other, { keepMessages: true });
  expect(await ContactsWrapperActions.get(other)).toMatchObject({ priority: -1, approved: true });

  // Gives the second deletion an unread count to reset.
  await addSingleIncomingMessage(convo, { source: other, sent_at: 5, body: 'unread' });
  await convo.commit();
  expect(convo.unreadDetails?.unreadCount).toBe(1);

  await delete1o1(other, { justHidePrivate: false, keepMessages: false });
  expect(convo.unreadDetails).toBeUndefined();
  expect(await ContactsWrapperActions.get(other)).toBeNull();
  await page.reload();
  const { priority, isApproved, nickname, activeAt } = ConvoHub.use()
    .getOrThrow(other)
    .getConversationModelProps();
  // toEqual ignores undefined properties, so isApproved and nickname must be undefined here; a
  // stored `false` would fail.
  expect({ priority, isApproved, nickname, activeAt }).toEqual({ priority: -1, activeAt: 0 });
});
