/*
 * Runs `updateExpireTimer` on direct chats, note-to-self and groups, then compares the stored
 * notices with the timer that is in force. Sending messages and pushing to a group's swarm are
 * mocked, so the tests can count what would have gone out. The page is shared by all tests: a
 * timer set in one, such as that of note-to-self, is still there in the next, which is why most
 * tests use ids of their own.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { ContactsConfigWrapperNode, type GroupInfo } from '../../../zuvodizu/zuvodizu_util_nodejs';
import { channels } from '../../data/channels';
import { NetworkTime } from '../../network/storage/network_time';
import { createEmptyGroup } from '../../network/storage/testing/test_group';
import type { DisappearingMode } from '../../shared/config_records';
import { share } from '../../util/testing/share';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { UserConfigWrapperActions } from '../../webworker/wrappers/user_config';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import { setLoadedGroup } from '../groups/loaded_groups';
import { followInfo } from '../groups/receive/follow_group';
import { GroupSync } from '../jobs/group_sync';
import { RunJobResult } from '../jobs/job';
import type { MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import { MessageQueue } from '../sending/queue/message_queue';
import { startConversations } from '../testing/start_conversations';
import { updateExpireTimer } from './change_timer';

const HERE = { fromSync: false, fromConfigMessage: false, fromCurrentDevice: true };
/**
 * This alone does not make a change remote. It also needs a `sentAt`, `fromSync` or
 * `fromConfigMessage`, so the tests add one of them.
 */
const THERE = { ...HERE, fromCurrentDevice: false };
const AN_HOUR = { providedDisappearingMode: 'deleteAfterSend', providedExpireTimer: 3600 } as const;

const page = share(startConversations, 'end');
const send = vi.spyOn(MessageQueue.use(), 'sendToPubKey').mockResolvedValue();
const sendCopy = vi.spyOn(MessageQueue.use(), 'sendSyncMessage').mockResolvedValue();
const push = vi.spyOn(GroupSync, 'pushChangesToGroupSwarmIfNeeded');

beforeAll(async () => {
  push.mockResolvedValue(RunJobResult.Success);
  vi.spyOn(GroupSync, 'queueNewJobIfNeeded').mockResolvedValue();
});
// Forgets the recorded calls but keeps the mocked results, so each test counts from zero and
// sending stays mocked.
afterEach(() => vi.clearAllMocks());

async function loadNotices(convo: ConversationModel): Promise<MessageModel[]> {
  // The limit is higher than the one or two notices expected, so that a surplus one would show up.
  const what = { conversationId: convo.id, limit: 9, skipTimerInit: true };
  return (await StoredMessages.getLastMessagesByConversation(what)) as MessageModel[];
}

test('in a direct chat each person sets the timer of their own messages, and only the latest notice of each person is kept', async () => {
  const ben = await ConvoHub.use().getOrCreateAndWait(await page.makeId(2), 'private');
  const sentAt = NetworkTime.now() - 5000;
  const fromBen = { ...THERE, ...AN_HOUR, providedSource: ben.id };
  expect(await updateExpireTimer(ben, { ...fromBen, sentAt })).toBe(true);
  expect(await updateExpireTimer(ben, { ...fromBen, sentAt: sentAt + 9 })).toBe(true);
  // A received change only adds a notice: the timer stays off and nothing is sent. The chat does
  // not become active either, because `noteActivity` is called only if there was activity before.
  expect([ben.getExpireTimer(), ben.getActiveAt(), send.mock.calls]).toEqual([0, 0, []]);

  expect(await updateExpireTimer(ben, { ...HERE, ...AN_HOUR })).toBe(true);
  expect(ben.getExpireTimer()).toBe(3600);
  expect(send).toHaveBeenCalledOnce();
  const [ours, theirs, ...others] = await loadNotices(ben);
  expect(others).toEqual([]);
  // A notice made on this device is stored without a start time, whereas a received one starts at
  // its own time.
  expect(ours.getExpirationStartTimestamp()).toBeUndefined();
  // A notice is dated one millisecond before its change, so the second one from Ben has `sentAt +
  // 9 - 1`. It expires 3600 seconds later. That it is the only one of his shows that the first was
  // removed.
  expect(theirs.attributes).toMatchObject({
    sent_at: sentAt + 8,
    unread: 1,
    expires_at: sentAt + 8 + 3_600_000,
  });

  // Another device of ours has switched the timer off, so our notice is wrong now.
  const fromConfiguration = { ...THERE, fromSync: true, fromConfigMessage: true };
  // Without a mode and a timer the change reads as "off". It is compared only with notices from
  // our own account, so ours goes and Ben's stays. The result is false because a configuration
  // adds no notice.
  expect(await updateExpireTimer(ben, fromConfiguration)).toBe(false);
  expect(ben.getExpireTimer()).toBe(0);
  expect((await loadNotices(ben)).map(notice => notice.id)).toEqual([theirs.id]);
});

test('sends the timer of note-to-self only to our other devices', async () => {
  const notes = await ConvoHub.use().getOrCreateAndWait(page.accountId, 'private');
  expect(await updateExpireTimer(notes, { ...HERE, ...AN_HOUR })).toBe(true);
  expect(await UserConfigWrapperActions.getNoteToSelfExpiry()).toBe(3600);
  expect([send.mock.calls.length, sendCopy.mock.calls.length]).toEqual([0, 1]);

  // This message switches the timer off, since it names no mode or timer. It is stored as a
  // notice, but the setting stays at 3600: an old message that arrives late must not undo a newer
  // choice.
  const oldNotice = { ...THERE, fromSync: true, sentAt: 5, providedSource: page.accountId };
  expect(await updateExpireTimer(notes, oldNotice)).toBe(true);
  expect(notes.getExpireTimer()).toBe(3600);
  expect(await UserConfigWrapperActions.getNoteToSelfExpiry()).toBe(3600);
});

test('a change of a group counts as unread, unless the user has made it on another device, and its notice is removed if the group has another timer by now', async () => {
  // A made-up id is enough here: changes with a `sentAt` are remote, so no group key is looked up.
  const group = await ConvoHub.use().getOrCreateAndWait(`03${'a'.repeat(64)}`, 'groupv2');
  const sources = [page.accountId, await page.makeId(4)];
  for (const [index, providedSource] of sources.entries()) {
    await updateExpireTimer(group, { ...THERE, ...AN_HOUR, providedSource, sentAt: Date.now() });
    const [notice] = await loadNotices(group);
    // The index doubles as the expected unread value: 0 for our own account, 1 for the other
    // admin.
    expect([notice.getSource(), notice.get('unread')]).toEqual([providedSource, index]);
  }
  // The first pass confirms the 3600 seconds of the notice, which stays. The second sets 60, so
  // the notice no longer matches and is removed.
  for (const expirySeconds of [3600, 60]) {
    await followInfo(group, { name: 'Choir', expirySeconds } as GroupInfo);
    expect(await loadNotices(group)).toHaveLength(expirySeconds === 3600 ? 1 : 0);
  }
});

test('if two admins set a timer in the same second, keeps the notice of the one that holds', async () => {
  const group = await ConvoHub.use().getOrCreateAndWait(`03${'b'.repeat(64)}`, 'groupv2');
  // Rounded down to a full second, so that the notices, at 99 and 699 milliseconds after it, fall
  // into the same one.
  const second = Math.floor(Date.now() / 1000) * 1000;
  const day = { ...THERE, ...AN_HOUR, providedExpireTimer: 86_400, sentAt: second + 100 };
  const hour = { ...THERE, ...AN_HOUR, sentAt: second + 700 };
  // The day wins in both orders, although the hour was set 600 milliseconds later. So neither the
  // order of arrival nor the milliseconds may decide.
  for (const changes of [
    [day, hour],
    [hour, day],
  ]) {
    for (const change of changes) await updateExpireTimer(group, change);
    const notices = await loadNotices(group);
    expect(notices.map(notice => notice.getExpireTimerSeconds())).toEqual([86_400]);
  }
});

test('if two devices set a timer in the same second, keeps the notice of the setting that wins in the configuration', async () => {
  const second = Math.floor(Date.now() / 1000) * 1000;
  const { secretKey } = await createEmptyGroup();
  const [hour, day, week] = [3600, 86_400, 604_800];
  // The pairs differ in the timer alone, or in both the mode and the timer, with the longer timer
  // on either side.
  const pairs = [
    [{ deleteAfterSend: day }, { deleteAfterSend: hour }],
    [{ deleteAfterSend: day }, { deleteAfterRead: week }],
    [{ deleteAfterRead: day }, { deleteAfterSend: hour }],
  ];
  for (const [index, pair] of pairs.entries()) {
    // Each pair gets a new contact, so no notice of the pair before can take part.
    const id = await page.makeId(5 + index);
    const changes = pair.map((setting, device) => {
      const [[mode, seconds]] = Object.entries(setting) as [[DisappearingMode, number]];
      // Both devices get the same fixed clock, so neither setting is newer than the other.
      const contacts = new ContactsConfigWrapperNode(secretKey, null, { now: () => second });
      contacts.set({ id, expirationMode: mode, expirationTimerSeconds: seconds });
      const provided = { providedDisappearingMode: mode, providedExpireTimer: seconds };
      return { contacts, change: { ...THERE, ...provided, sentAt: second + 100 * (device + 1) } };
    });
    const [phone, laptop] = changes.map(({ contacts }) => contacts);
    // The phone merges what the laptop would upload. The expected winner thus comes from the
    // configuration itself, and the rule for notices has to agree with it.
    phone.merge(laptop.push().data.map(data => ({ data, hash: 'a' })));
    const winner = phone.get(id);

    const friend = await ConvoHub.use().getOrCreateAndWait(id, 'private');
    for (const order of [changes, changes.toReversed()]) {
      // No source is given, so both changes count as our own, and a direct chat keeps one notice
      // per person.
      for (const { change } of order) await updateExpireTimer(friend, change);
      const [notice, ...others] = await loadNotices(friend);
      expect(others).toEqual([]);
      expect([notice.getExpirationType(), notice.getExpireTimerSeconds()]).toEqual([
        winner?.expirationMode,
        winner?.expirationTimerSeconds,
      ]);
    }
  }
});

test('keeps the old timer if the change could not be saved', async () => {
  const carl = await ConvoHub.use().getOrCreateAndWait(await page.makeId(3), 'private');
  const notes = await ConvoHub.use().getOrCreateAndWait(page.accountId, 'private');
  for (const convo of [carl, notes]) {
    const old = [convo.getExpirationMode(), convo.getExpireTimer()];
    // Saving the notice fails once. By then the new timer is already set on the conversation, and
    // for note-to-self in the user configuration too, so both have to be put back.
    vi.spyOn(channels, 'saveMessages').mockRejectedValueOnce(new Error('the disk is full'));
    // The 60 seconds differ from the 3600 that an earlier test gave to note-to-self, so a timer
    // that was not restored would be noticed.
    const change = updateExpireTimer(convo, { ...HERE, ...AN_HOUR, providedExpireTimer: 60 });
    await expect(change).rejects.toThrow('full');
    expect([convo.getExpirationMode(), convo.getExpireTimer()]).toEqual(old);
  }
  expect(await UserConfigWrapperActions.getNoteToSelfExpiry()).toBe(notes.getExpireTimer());
});

test('only an admin who has the key of the group can change the timer of its disappearing messages', async () => {
  const { groupPk } = await createEmptyGroup();
  await MetaGroupWrapperActions.keyRekey(groupPk);
  await MetaGroupWrapperActions.infoSet(groupPk, { name: 'Choir' });
  const group = await ConvoHub.use().getOrCreateAndWait(groupPk, 'groupv2');
  const change = () => updateExpireTimer(group, { ...HERE, ...AN_HOUR });
  const look = async () => [group.getExpireTimer(), (await loadNotices(group)).length];

  // We are not an admin yet, so the change ends before the group's info, the timer or the notices
  // are touched.
  expect(await change()).toBe(false);
  expect(await look()).toEqual([0, 0]);

  await MetaGroupWrapperActions.memberConstructAndSet(groupPk, page.accountId as never);
  await MetaGroupWrapperActions.memberSetPromotionAccepted(groupPk, page.accountId as never);
  setLoadedGroup(groupPk, {
    info: await MetaGroupWrapperActions.infoGet(groupPk),
    members: await MetaGroupWrapperActions.memberGetAll(groupPk),
  });
  expect(await change()).toBe(true);
  expect(await look()).toEqual([3600, 1]);
  // The name is still there because the new timer is merged into the existing info instead of
  // replacing it.
  expect(await MetaGroupWrapperActions.infoGet(groupPk)).toMatchObject({
    name: 'Choir',
    expirySeconds: 3600,
  });
  expect(push.mock.calls[0][0].extraStoreRequests).toHaveLength(1);

  // We still pass as an admin, but the key is gone, so the change throws. This happens before
  // anything is saved, and the timer and the notice stay as they were.
  await UserGroupsWrapperActions.markGroupKicked(groupPk);
  await expect(change()).rejects.toThrow('do not have the secretKey');
  expect(await look()).toEqual([3600, 1]);
});
