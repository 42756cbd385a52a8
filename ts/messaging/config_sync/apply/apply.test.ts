/*
 * Lets a simulated phone edit our synced contacts or groups, and checks what our conversations,
 * database and configuration hold once its version is merged. Each change passes through
 * `exchange`: the phone takes over what we push, edits it and hands its own push to our regular
 * merge handler. Where timing matters, a test replaces a function for a while, so that an edit of
 * ours falls before, into or after the merge. The tests share one page, so each takes contact
 * numbers that no other test uses.
 */
import { expect, test, vi } from 'vitest';
import {
  type ConfigPush,
  ContactsConfigWrapperNode,
  UserGroupsWrapperNode,
} from '../../../../zuvodizu/zuvodizu_util_nodejs';
import { Data } from '../../../data/data';
import { SettingsKey } from '../../../data/settings_key';
import { Storage } from '../../../data/storage';
import { listen } from '../../../shared/events';
import type { GroupPubkeyType } from '../../../shared/pub_key';
import { DURATION } from '../../../util/constants';
import { sleepFor } from '../../../util/promise';
import { fromUInt8ArrayToBase64 } from '../../../util/string';
import { share } from '../../../util/testing/share';
import { ContactsWrapperActions } from '../../../webworker/wrappers/contacts';
import { ConvoInfoVolatileWrapperActions } from '../../../webworker/wrappers/convo_info_volatile';
import { MetaGroupWrapperActions } from '../../../webworker/wrappers/meta_group';
import {
  getCachedUserConfig,
  UserConfigWrapperActions,
} from '../../../webworker/wrappers/user_config';
import { UserGroupsWrapperActions } from '../../../webworker/wrappers/user_groups';
import {
  addSingleIncomingMessage,
  addSingleOutgoingMessage,
} from '../../conversations/add_message';
import { BlockedNumberController } from '../../conversations/blocked_contacts';
import { Convo } from '../../conversations/commit';
import type { ConversationModel } from '../../conversations/conversation';
import { updateLastMessageNow } from '../../conversations/last_message';
import { markAllAsRead } from '../../conversations/read_state';
import { ConvoHub } from '../../conversations/registry';
import { deleteGroup } from '../../conversations/remove/group';
import { delete1o1 } from '../../conversations/remove/private_chat';
import { StoredMessages } from '../../messages/stored_messages';
import { getSwarmPollingInstance } from '../../receiving/polling/swarm_poller';
import { startConversations } from '../../testing/start_conversations';
import { ConfigMessageHandler } from '../merge';
import { writeMissedEdits } from '../missed_edits';

const page = share(startConversations, 'end');
/**
 * Grows with each part pushed in either direction, so that no two parts of a run share a hash.
 */
let count = 0;

/**
 * The user's phone merges our configuration, then changes it and uploads it. After that we merge the version
 * of the phone.
 */
async function exchange(
  ours: { push(): Promise<ConfigPush> },
  phone: ContactsConfigWrapperNode | UserGroupsWrapperNode,
  change: () => void,
): Promise<void> {
  // A push can consist of several parts, and each needs a hash of its own to be merged.
  const nameParts = ({ data }: ConfigPush) =>
    data.map(part => ({ data: part, hash: `${++count}` }));
  // This must come before the change: the callbacks edit entries that the phone knows only from
  // this merge, such as `phone.get(renamed.id)!`.
  phone.merge(nameParts(await ours.push()));
  // The callback is not awaited. A test can therefore start an edit of ours in it that is still
  // running when the merge below begins.
  change();
  const push = phone.push();
  await ConfigMessageHandler.handleUserConfigMessagesViaZuvOdizu(
    nameParts(push).map(({ hash, data }) => ({
      ...{ hash, data: fromUInt8ArrayToBase64(data), namespace: push.namespace },
      ...{ storedAt: Date.now(), expiration: Date.now() + 1e6 },
    })),
  );
}

/**
 * Creates an approved, active contact with one received message. That message is dated `number`
 * milliseconds after 1970, for example 12, so it is older than any deletion in these tests.
 */
async function addFriend(number: number) {
  const id = await page.makeId(number);
  const convo = await ConvoHub.use().getOrCreateAndWait(id, 'private');
  convo.setActiveAt(Date.now());
  await convo.setIsApproved(true, false);
  await convo.commit();
  await addSingleIncomingMessage(convo, { source: id, sent_at: number, body: 'Hi' });
  await updateLastMessageNow(convo);
  return convo;
}

// One merge covers all cases at once: five contacts that the phone has changed, one that it has
// left alone and one that it has never heard of. The last must not be mistaken for a deleted one.
test('applies the changes of another device to contacts, and leaves other contacts alone', async () => {
  const [renamed, hidden, deleted, edited, same, blocked] = await Promise.all(
    [2, 3, 4, 5, 6, 9].map(addFriend),
  );
  // The contacts that the event `contactBlocked` has reported. The event ends a running call with them.
  const toldOfBlocking: string[] = [];
  listen('contactBlocked', id => void toldOfBlocking.push(id));
  // The event `chatDeleted` deletes what the user has prepared for the chat, such as an unsent text. They may
  // still be writing it.
  const deletedChats: string[] = [];
  listen('chatDeleted', id => void deletedChats.push(id));
  // Pretend that the application has ended before this contact was written to our configuration.
  const missedId = await page.makeId(7);
  // Take the real function before replacing it, because the replacement still needs it for the
  // other contacts.
  const { set } = ContactsWrapperActions;
  vi.spyOn(ContactsWrapperActions, 'set').mockImplementation(async contact => {
    if (contact.id !== missedId) await set(contact);
  });
  const missed = await addFriend(7);

  const phone = new ContactsConfigWrapperNode(page.secretKey);
  // Records the ids of the conversations that get committed, to show later that the unchanged
  // contact was not among them.
  const commit = vi.spyOn(Convo, 'commitConversationAndRefreshWrapper');
  let edit: Promise<void> | undefined;
  await exchange(ContactsWrapperActions, phone, () => {
    phone.set({ ...phone.get(renamed.id)!, nickname: 'Ren' });
    phone.set({ ...phone.get(hidden.id)!, priority: -1 });
    phone.set({ ...phone.get(edited.id)!, priority: 1 });
    phone.set({ ...phone.get(blocked.id)!, blocked: true });
    phone.erase(deleted.id);
    // Forget the commits made while preparing the contacts, because those include the unchanged
    // one.
    commit.mockClear();
    const { saveConversation } = Data;
    // Delays only the next save by 100 ms. This keeps our own nickname change unfinished while the
    // merge starts, so both edits of this contact overlap.
    vi.spyOn(Data, 'saveConversation').mockImplementationOnce(async record => {
      await sleepFor(100);
      return saveConversation(record);
    });
    edit = edited.setNickname('Ours');
  });
  // Our edit may outlast the merge, so the results count only once both are done.
  await edit;
  expect(commit.mock.calls.flat()).not.toContain(same.id);
  commit.mockRestore();

  const look = async ({ id }: { id: string }) => ({
    messages: await Data.getMessageCountByType(id, 'incoming'),
    nickname: ConvoHub.use().getOrThrow(id).getNickname(),
    isApproved: ConvoHub.use().getOrThrow(id).isApproved(),
  });
  // The list must hold the id exactly once: the event is sent for the contact blocked by the
  // phone, and not repeated.
  expect([blocked.isBlocked(), toldOfBlocking]).toEqual([true, [blocked.id]]);
  // Both the hidden and the deleted chat lose their messages below, yet neither may send this
  // event.
  expect(deletedChats).toEqual([]);
  expect(await look(renamed)).toEqual({ messages: 1, nickname: 'Ren', isApproved: true });
  // Hiding and deleting both remove the message. The difference is the approval, which only the
  // deletion withdraws.
  expect(await look(hidden)).toMatchObject({ messages: 0, isApproved: true });
  expect(await look(deleted)).toMatchObject({ messages: 0, isApproved: false });
  expect(await look(missed)).toMatchObject({ messages: 1, isApproved: true });
  expect(await ContactsWrapperActions.get(missed.id)).toMatchObject({ approved: true });
  // The nickname comes from us and the priority from the phone. Neither side may overwrite the
  // other, in the conversation or in the configuration.
  const bothEdits = { nickname: 'Ours', priority: 1 };
  expect(edited.attributes).toMatchObject(bothEdits);
  expect(await ContactsWrapperActions.get(edited.id)).toMatchObject(bothEdits);
});

// The deletion of the first round must take effect only once. If the second merge applied it
// again, the contact would lose the notification setting made after they were added anew.
test('a contact that was deleted and added again keeps its settings when another device changes the contacts', async () => {
  const phone = new ContactsConfigWrapperNode(page.secretKey);
  const pushFromPhone = () =>
    exchange(ContactsWrapperActions, phone, () => {
      const [contact] = phone.getAll();
      // `count` has grown since the last round, so the nickname is new and each push carries a
      // real change.
      phone.set({ ...contact, nickname: `${count}` });
    });
  const { id } = await addFriend(10);
  await addFriend(11);
  await delete1o1(id, { justHidePrivate: false, keepMessages: false });
  await pushFromPhone();
  await ConvoHub.use().getOrThrow(id).unhideIfNeeded(false);
  const again = await addFriend(10);
  again.setNotificationsFor('disabled');
  await pushFromPhone();
  expect(again.getNotificationsFor()).toBe('disabled');
});

// Covers three sequences: we write before learning of the deletion, after learning of it, and
// before learning that the chat was hidden. In each, the new message must stay and the contact
// must be visible and approved.
test('keeps what the user writes to a contact after another device has deleted or hidden the chat', async () => {
  const phone = new ContactsConfigWrapperNode(page.secretKey);
  const [unaware, aware, hidden] = await Promise.all([12, 13, 14].map(addFriend));
  // A minute ahead, because the time must be later than the deletion below, even on a slow machine.
  const sentAt = Date.now() + DURATION.MINUTES;
  // Stands in for sending a message: besides storing it, this makes the chat active, visible and
  // approved again, all with the same late time.
  const write = async (convo: ConversationModel) => {
    await addSingleOutgoingMessage(convo, { sent_at: sentAt, body: 'Sorry!' });
    convo.setActiveAt(sentAt);
    await convo.unhideIfNeeded(false);
    await convo.setIsApproved(true, false);
    await convo.commit();
  };
  // This nickname is older than the deletion, so it must be gone at the end although the chat
  // itself survives.
  await unaware.setNickname('Ben');
  // The contact `aware` is left out here, because we write to them only after the merge.
  for (const convo of [unaware, hidden]) await write(convo);
  // The preview of the newest message is saved after a pause, so perhaps during the merge.
  const { merge } = ContactsWrapperActions;
  // Commits all three conversations right after the real merge, before its result is returned to
  // be applied. At that moment they still hold their state from before the phone's changes, and
  // saving it must not undo or falsify these.
  const merging = vi.spyOn(ContactsWrapperActions, 'merge').mockImplementation(async items => {
    const merged = await merge(items);
    for (const convo of [unaware, aware, hidden]) await convo.commit();
    return merged;
  });
  await exchange(ContactsWrapperActions, phone, () => {
    for (const { id } of [unaware, aware]) phone.erase(id);
    phone.set({ ...phone.get(hidden.id)!, priority: -1 });
  });
  merging.mockRestore();
  await write(aware);
  for (const { id } of [unaware, aware, hidden]) {
    const { messages } = await StoredMessages.getMessagesByConversation(id);
    // The older "Hi" has been deleted with the chat, while "Sorry!" is later than the deletion and
    // stays.
    expect(messages.map(message => message.get('body'))).toEqual(['Sorry!']);
    // Deleting resets `approvedMe`, hiding does not. The priority is 0 rather than -1, because
    // writing has made the hidden chat visible again.
    const contact = { approved: true, approvedMe: id === hidden.id, priority: 0, nickname: null };
    expect(await ContactsWrapperActions.get(id)).toMatchObject(contact);
  }
});

// The order of events decides: `before` is blocked before the phone deletes them, `after` a second
// later, and `again` was blocked anew without the phone's knowledge. Only `unblocked` was released
// by the phone itself before the deletion, so only they may disappear.
test('a contact stays blocked if another device deletes them without knowing of the block, but not if that device has unblocked them first', async () => {
  // Puts the phone's clock ahead of ours. The function below reads it at each call, so a later
  // assignment affects the changes that follow.
  let ahead = 0;
  const phone = new ContactsConfigWrapperNode(page.secretKey, null, {
    now: () => Date.now() + ahead,
  });
  const [before, after, unblocked, again] = await Promise.all([15, 16, 17, 19].map(addFriend));
  await before.setNickname('Bully');
  await BlockedNumberController.block(unblocked.id);
  await BlockedNumberController.block(again.id);
  await BlockedNumberController.unblockAll([again.id]);
  // Changes nothing, but tells the phone the present state: `unblocked` is blocked and `again` is
  // not. The blocks that follow stay unknown to it.
  await exchange(ContactsWrapperActions, phone, () => {});
  await BlockedNumberController.block(before.id);
  await BlockedNumberController.block(again.id);
  // Wait for the next second, because the configuration dates changes in whole seconds.
  await sleepFor(DURATION.SECONDS);
  // Before unblocking, save the received block again, as the phone does. Otherwise the library would take the
  // unblocking for an outdated value from the phone's database.
  for (const blocked of [true, false]) phone.set({ ...phone.get(unblocked.id)!, blocked });
  for (const { id } of [before, after, unblocked]) phone.erase(id);
  // The phone knows that this contact was unblocked, but not that we have blocked them once more since.
  ahead = 5 * DURATION.SECONDS;
  // Dated about five seconds ahead, this deletion is later than our newest block. The contact must
  // stay blocked all the same, since the unblocking known to the phone is older than that block.
  phone.erase(again.id);
  // Puts the block of `after` into a later second than their deletion, as both times are in whole
  // seconds.
  await sleepFor(DURATION.SECONDS);
  await BlockedNumberController.block(after.id);
  await exchange(ContactsWrapperActions, phone, () => {});
  for (const { id } of [before, after, again]) {
    expect(BlockedNumberController.isBlocked(id)).toBe(true);
    // The deletion still counts for the rest: the contact remains only as a blocked entry, hidden
    // and no longer approved.
    const contact = { blocked: true, approved: false, priority: -1 };
    expect(await ContactsWrapperActions.get(id)).toMatchObject(contact);
  }
  // Looks into the database rather than at the loaded conversation, to show that nickname,
  // approval and message preview were also removed there.
  const stored = (await Data.getAllConversations()).find(({ id }) => id === before.id);
  expect(stored).toMatchObject({ isApproved: false, lastMessage: null });
  expect(stored?.nickname).toBeFalsy();
  expect(BlockedNumberController.isBlocked(unblocked.id)).toBe(false);
  expect(await ContactsWrapperActions.get(unblocked.id)).toBeNull();
});

// In both cases the entry vanishes from the configuration. What tells them apart are the times
// kept for the id, so the unblocking must be dated later than the deletion.
test('our other devices do not mistake the unblocking of a stranger for the deletion of a blocked contact', async () => {
  const phone = new ContactsConfigWrapperNode(page.secretKey);
  const id = await page.makeId(18);
  // Unlike `addFriend`, this neither approves the contact nor adds a message, so the block is all
  // there is to sync about them.
  await ConvoHub.use().getOrCreateAndWait(id, 'private');
  await BlockedNumberController.block(id);
  await exchange(ContactsWrapperActions, phone, () => {});
  expect(phone.get(id)).toMatchObject({ blocked: true });
  await BlockedNumberController.unblockAll([id]);
  await exchange(ContactsWrapperActions, phone, () => {});
  expect(phone.get(id)).toBeNull();
  const { unblockedAtSeconds, deletedAtSeconds } = phone.getTimes(id);
  expect(unblockedAtSeconds).toBeGreaterThan(deletedAtSeconds);
});

// Covers two kinds of lost writes: a read time whose saving fails, and a setting that differs
// between our local storage and the configuration. In both, the local value must win.
test('if read states and settings could not be saved to our synced configuration, saves them there after the restart', async () => {
  const friend = await addFriend(8);
  const readAt = Date.now();
  friend.setActiveAt(readAt);
  await addSingleIncomingMessage(friend, { source: friend.id, sent_at: readAt, body: 'Well?' });
  friend.setLastMessage('Well?');
  const write = vi.spyOn(ConvoInfoVolatileWrapperActions, 'set1o1');
  // Each attempt to save the read time fails until the function is restored. That happens before
  // the restart, so that the later repair can succeed.
  write.mockRejectedValue(new Error('the end'));
  await markAllAsRead(friend);
  write.mockRestore();
  await page.reload();
  const look = async () => (await ConvoInfoVolatileWrapperActions.get1o1(friend.id))?.lastReadTsMs;
  // Makes sure that the read time is really missing and that the restart alone has not added it,
  // so the success below is due to `writeMissedEdits`.
  expect(await look()).not.toBe(readAt);
  // Makes the two places disagree: the configuration says false, the local setting true.
  await UserConfigWrapperActions.setEnableBlindedMsgRequest(false);
  await Storage.put(SettingsKey.hasBlindedMsgRequestsEnabled, true);
  await writeMissedEdits();
  expect(await look()).toBe(readAt);
  expect(getCachedUserConfig().enableBlindedMsgRequest).toBe(true);
});

// Runs four rounds: blocking and unblocking, each once begun before the merge and once in the
// middle of it.
test('blocking or unblocking a contact works even while a change from another device is being applied', async () => {
  const phone = new ContactsConfigWrapperNode(page.secretKey);
  const convo = await addFriend(21);
  const { id } = convo;
  const { put } = Storage;
  const { setNickname } = convo;
  for (const isBlocked of [true, false]) {
    for (const isLate of [false, true]) {
      // Start from the opposite state, so that the decision is a real change. The phone receives
      // this old state and sends it back, and merging it must not overturn the decision.
      await BlockedNumberController.setBlocked(id, !isBlocked);
      const decide = () => BlockedNumberController.setBlocked(id, isBlocked);
      let decision: Promise<void> | undefined;
      await exchange(ContactsWrapperActions, phone, () => {
        // The text differs in each round, for example "true false", so there is always a new
        // nickname to apply.
        phone.set({ ...phone.get(id)!, nickname: `${isBlocked} ${isLate}` });
        if (isLate) {
          // The merge sets the nickname, which gives a point in its middle: the decision is made
          // right after that and finished before the merge goes on.
          vi.spyOn(convo, 'setNickname').mockImplementationOnce(async (...args) => {
            await setNickname.apply(convo, args);
            await decide();
          });
        } else {
          // Slows down the first write of the decision by 100 ms, so that it is still under way
          // when the merge begins.
          vi.spyOn(Storage, 'put').mockImplementationOnce(async (...args) => {
            await sleepFor(100);
            return put(...args);
          });
          decision = decide();
        }
      });
      // In the late rounds this is undefined, because the merge itself has already waited for the
      // decision.
      await decision;
      expect(BlockedNumberController.isBlocked(id)).toBe(isBlocked);
      expect(await ContactsWrapperActions.get(id)).toMatchObject({ blocked: isBlocked });
    }
  }
});

// The phone joins one group and marks another, unknown to us, as destroyed. We must join and poll
// the first, and neither show the second nor keep its entry. Then the phone erases the first, and
// its conversation must go.
test('joins and leaves groups as another device did', async () => {
  const poll = vi.spyOn(getSwarmPollingInstance(), 'addGroupId');
  const phone = new UserGroupsWrapperNode(page.secretKey);
  const { pubkeyHex } = phone.createGroup();
  const stub = phone.createGroup().pubkeyHex;
  await exchange(UserGroupsWrapperActions, phone, () => {
    phone.setGroup({ pubkeyHex, name: 'Choir', joinedAtSeconds: 5, disappearingTimerSeconds: 60 });
    phone.markGroupDestroyed(stub);
  });
  const convo = ConvoHub.use().getOrThrow(pubkeyHex);
  // Seconds become milliseconds for the time of joining, 5 to 5000, while the timer stays in
  // seconds.
  expect(convo.attributes).toMatchObject({
    displayNameInProfile: 'Choir',
    lastJoinedTimestamp: 5000,
    expirationMode: 'deleteAfterSend',
    expireTimer: 60,
  });
  expect(poll).toHaveBeenCalledWith(pubkeyHex);
  expect(ConvoHub.use().get(stub)).toBeUndefined();
  expect(await UserGroupsWrapperActions.getGroup(stub as never)).toBeNull();

  await exchange(UserGroupsWrapperActions, phone, () => phone.eraseGroup(pubkeyHex));
  expect(ConvoHub.use().get(pubkeyHex)).toBeUndefined();
});

// The user leaves one group while the other is being loaded during the merge. The changes at hand
// may still list the group just left, and applying them must not create it again.
test('a group that the user leaves while changes from another device are applied does not come back', async () => {
  const phone = new UserGroupsWrapperNode(page.secretKey);
  const ids = [phone.createGroup().pubkeyHex, phone.createGroup().pubkeyHex] as GroupPubkeyType[];
  await exchange(UserGroupsWrapperActions, phone, () => {
    for (const pubkeyHex of ids) phone.setGroup({ pubkeyHex, name: 'Choir' });
  });
  let left: GroupPubkeyType | undefined;
  const { init } = MetaGroupWrapperActions;
  // Which group is loaded first does not matter: the first of the two to arrive here makes us
  // leave the other.
  const load = vi.spyOn(MetaGroupWrapperActions, 'init').mockImplementation(async (...group) => {
    await init(...group).catch(() => {});
    if (left || !ids.includes(group[0])) return;
    // Set before the deletion starts, so that a further call during it returns early and does not
    // delete the second group too.
    left = ids.find(id => id !== group[0])!;
    await deleteGroup(left, { deletionType: 'doNotKeep' });
  });
  await exchange(UserGroupsWrapperActions, phone, () => {
    // The phone must change something so that there is a new version to merge.
    phone.setGroup({ pubkeyHex: ids[0], priority: 1 });
  });
  load.mockRestore();
  expect(ids.filter(id => ConvoHub.use().get(id))).toEqual(ids.filter(id => id !== left));
});
