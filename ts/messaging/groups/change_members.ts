/** Adds and removes members of a group, for its admins. */
import uniq from 'lodash/uniq.js';
import { UserUtils } from '../../identity/user';
import { StoreGroupRequestFactory } from '../../network/storage/factories/store_group_request_factory';
import { NetworkTime } from '../../network/storage/network_time';
import type { GroupPubkeyType, PubkeyType } from '../../shared/pub_key';
import { PreConditionFailed } from '../../util/errors';
import { MetaGroupWrapperActions } from '../../webworker/wrappers/meta_group';
import { saveDumpsToDb } from '../config_sync/save_dumps';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import { getExpireDetailsForOutgoingMessage } from '../disappearing/rules';
import { GroupInvite, scheduleGroupInviteJobs } from '../jobs/group_invite';
import { type GroupWorkFinishers, guardGroupWork } from '../jobs/group_work';
import { GroupPendingRemovals } from '../jobs/remove_members_and_renew_key';
import type { GroupUpdateMemberChangeMessage } from '../sending/content/group_updates';
import { createMemberAndSetDetails } from './add_member';
import { checkIsLoaded, checkWeAreAdmin, checkWeAreAdminOrThrow, getGroupWithKey } from './admin';
import { refreshGroupDetailsFromWrapper } from './loaded_groups';
import { hasOpenInvitation } from './member_status';
import { ClosedGroup, GroupUpdateMessageFactory } from './notices';
import { pushOrKeep } from './push_or_keep';

interface Additions {
  groupPk: GroupPubkeyType;
  /** These members can also read the older messages that the swarm still has. */
  addMembersWithHistory: PubkeyType[];
  /**
   * A member may be in only one of the two lists; `handleMemberAddedFromUI` throws if they
   * overlap.
   */
  addMembersWithoutHistory: PubkeyType[];
}

interface Removals {
  groupPk: GroupPubkeyType;
  removeMembers: PubkeyType[];
  alsoRemoveMessages: boolean;
}

/**
 * Finishes the removals before it starts the additions, so the two never change the configuration
 * at the same time. If the removals throw, nobody is added. If the additions throw, the removals
 * stay in place. Each list may be empty.
 */
export async function changeGroupMembers(change: Additions & Removals): Promise<void> {
  const { groupPk } = change;
  checkIsLoaded(groupPk, 'currentDeviceGroupMembersChange');
  await handleMemberRemovedFromUI({ ...change, fromMemberLeftMessage: false });
  await handleMemberAddedFromUI(change);
  await refreshGroupDetailsFromWrapper({ groupPk });
}

/**
 * Marks the members as pending removal. A `GroupPendingRemovals` job then revokes their access and removes
 * them once the swarm has confirmed.
 */
export async function handleMemberRemovedFromUI({
  groupPk,
  removeMembers,
  fromMemberLeftMessage,
  alsoRemoveMessages,
}: Removals & { fromMemberLeftMessage: boolean }): Promise<void> {
  // Both checks are needed: the first one supplies the secret key that signs the notice, the
  // second one looks at our entry in the list of members. They also run for an empty list.
  const group = await getGroupWithKey(groupPk);
  await checkWeAreAdminOrThrow(groupPk, 'handleMemberRemovedFromUI');
  if (removeMembers.length === 0) return;
  const convo = validate(groupPk, removeMembers);
  const removed = uniq(removeMembers);
  await MetaGroupWrapperActions.membersMarkPendingRemoval(groupPk, removed, alsoRemoveMessages);
  // The job gets only the group's id, not the members, so the marks have to be stored before it is
  // queued.
  await saveDumpsToDb(groupPk);
  await GroupPendingRemovals.addJob({ groupPk });
  void refreshGroupDetailsFromWrapper({ groupPk });

  // The stored notice, the sent message and the conversation's activity share this one time.
  const createAtNetworkTimestamp = NetworkTime.now();
  const messages: Array<GroupUpdateMemberChangeMessage | null> = [];
  // After a member has left by themselves there is no notice. `messages` stays empty then, but the
  // push below still uploads the marks.
  if (!fromMemberLeftMessage) {
    const row = await ClosedGroup.addUpdateMessage({
      convo,
      diff: { type: 'kicked', kicked: removed },
      sentAt: createAtNetworkTimestamp,
      expireUpdate: getExpireDetailsForOutgoingMessage(convo),
    });
    messages.push(
      await GroupUpdateMessageFactory.getRemovedControlMessage({
        adminSecretKey: group.secretKey,
        convo,
        groupPk,
        removed,
        createAtNetworkTimestamp,
        fromMemberLeftMessage,
        dbMessageIdentifier: row.id,
      }),
    );
  }
  const extraStoreRequests = await StoreGroupRequestFactory.makeGroupMessageSubRequest(
    messages,
    group,
  );
  await pushOrKeep({ groupPk, extraStoreRequests });
  await raise(convo, createAtNetworkTimestamp);
}

/**
 * Adds members to a group and invites them. Resolves to true if the new list of members was uploaded.
 * Otherwise the jobs that send the invitations upload it.
 */
export async function handleMemberAddedFromUI({
  groupPk,
  addMembersWithHistory,
  addMembersWithoutHistory,
}: Additions): Promise<boolean> {
  await getGroupWithKey(groupPk);
  await checkWeAreAdminOrThrow(groupPk, 'handleMemberAddedFromUI');
  const withHistory = uniq(addMembersWithHistory);
  const withoutHistory = uniq(addMembersWithoutHistory);
  const added = [...withHistory, ...withoutHistory];
  validate(groupPk, added);
  // Duplicates within one list are gone by now, so a difference in length means an overlap: [A, B]
  // and [B] give three entries but only two different ones, and this throws.
  if (uniq(added).length !== added.length) {
    throw new Error(
      'withHistory and withoutHistory can only have values which are not in the other',
    );
  }
  // With nobody to add there is nothing left to upload, which counts as success.
  if (added.length === 0) return true;
  // The time is fixed before the work is recorded. If the addition has to be finished later,
  // `announce` gets the same time again and can recognise its earlier notices.
  const addition = { groupPk, withHistory, withoutHistory, changedAt: NetworkTime.now() };
  return guardGroupWork({ kind: 'add', ...addition }, () => addMembers(addition));
}

/** Finishes adding members if the application ended before that was done. */
export const finishAddition: GroupWorkFinishers['add'] = async addition => {
  const { groupPk, withHistory, withoutHistory } = addition;
  // We may have stopped being an admin since the addition began. Then there is nothing we can
  // finish, so this ends without an error.
  if (!(await checkWeAreAdmin(groupPk))) return;
  const members = await MetaGroupWrapperActions.memberGetAll(groupPk);
  // Keeps members who never got into the saved list and those whose invitation is still open. If A
  // has no open invitation any more and B is missing from the list, [A, B] becomes [B], and A's
  // entry is not set up again.
  const isToBeInvited = (id: string) => {
    const member = members.find(({ pubkeyHex }) => pubkeyHex === id);
    return !member || hasOpenInvitation(member);
  };
  await addMembers({
    ...addition,
    withHistory: withHistory.filter(isToBeInvited),
    withoutHistory: withoutHistory.filter(isToBeInvited),
  });
};

/**
 * Derived from the finisher's parameter, so that a new addition and a resumed one have the same
 * shape.
 */
type Addition = Omit<Parameters<GroupWorkFinishers['add']>[0], 'kind'>;

/**
 * Does the work for both new and resumed additions, so its steps have to tolerate being repeated
 * for the same members. It reads the group again, because a resumed addition brings only ids and a
 * time.
 */
async function addMembers(addition: Addition): Promise<boolean> {
  const { groupPk, withHistory, withoutHistory, changedAt } = addition;
  const group = await getGroupWithKey(groupPk);
  const added = [...withHistory, ...withoutHistory];
  const convo = validate(groupPk, added);
  if (added.length === 0) return true;
  const { secretKey } = group;
  const params = { groupPk, withHistory, withoutHistory, removed: [], secretKey };
  const accessChanges = await GroupPendingRemovals.getPendingRevokeParams(params);
  const encryptedSupplementKeys = await handleWithHistoryMembers(groupPk, withHistory);
  await handleWithoutHistoryMembers(groupPk, withoutHistory);
  // Keep this order: both lists of members are in the configuration before the new key is made, so
  // the key belongs to a group that already includes them. The supplement for older messages is
  // generated before that.
  await MetaGroupWrapperActions.keyRekey(groupPk);
  // Save the members before `announce` stores its notices. Otherwise a crash could leave a notice
  // about members who were never saved.
  await saveDumpsToDb(groupPk);
  const messages = await announce(convo, secretKey, changedAt, { withHistory, withoutHistory });
  void refreshGroupDetailsFromWrapper({ groupPk });
  // Members, access changes, keys for older messages and notices go into one push.
  // `encryptedSupplementKeys` is null if nobody was added with history.
  const isPushed = await pushOrKeep({
    groupPk,
    ...accessChanges,
    supplementalKeysSubRequest: StoreGroupRequestFactory.makeStoreGroupKeysSubRequest({
      group,
      encryptedSupplementKeys,
    }),
    extraStoreRequests: await StoreGroupRequestFactory.makeGroupMessageSubRequest(messages, group),
  });
  // Don't skip this when `isPushed` is false, since these jobs are what makes up for the failed
  // upload.
  await scheduleGroupInviteJobs(groupPk, withHistory, withoutHistory, false);
  await raise(convo, changedAt);
  return isPushed;
}

/** Returns the group's conversation. Throws if there is none, or if `members` contains our own account. */
function validate(groupPk: GroupPubkeyType, members: PubkeyType[]): ConversationModel {
  // An empty list passes this check, so then only the conversation is verified.
  if (members.some(UserUtils.isUsFromCache)) {
    throw new PreConditionFailed(
      'currentDeviceGroupMembersChange cannot be used for changes of our own state in the group',
    );
  }
  const convo = ConvoHub.use().get(groupPk);
  if (!convo) {
    throw new PreConditionFailed('currentDeviceGroupMembersChange convo not present in convo hub');
  }
  return convo;
}

/**
 * Adds members who may read older messages, and returns the keys for these messages. Returns null if
 * `members` is empty.
 */
async function handleWithHistoryMembers(
  groupPk: GroupPubkeyType,
  members: PubkeyType[],
): Promise<Uint8Array | null> {
  for (const member of members) {
    // Create the entry first, because the calls after it change that entry.
    await createMemberAndSetDetails(groupPk, member);
    await MetaGroupWrapperActions.memberSetInviteNotSent(groupPk, member);
    await MetaGroupWrapperActions.memberSetSupplement(groupPk, member);
    GroupInvite.debounceFailedStateForMember(groupPk, member, false);
  }
  if (members.length === 0) return null;
  return MetaGroupWrapperActions.generateSupplementKeys(groupPk, members);
}

/**
 * These members are not marked for a supplement, and no keys for older messages are generated for
 * them.
 */
async function handleWithoutHistoryMembers(
  groupPk: GroupPubkeyType,
  members: PubkeyType[],
): Promise<void> {
  for (const member of members) {
    await createMemberAndSetDetails(groupPk, member);
    await MetaGroupWrapperActions.memberSetInviteNotSent(groupPk, member);
  }
}

/**
 * Builds the notices about the new members. Each notice needs a time of its own, since messages are
 * identified by their time.
 */
async function announce(
  convo: ConversationModel,
  adminSecretKey: Uint8Array,
  now: number,
  { withHistory, withoutHistory }: Record<'withHistory' | 'withoutHistory', PubkeyType[]>,
) {
  // The row is stored before its message is built, because the message carries the row's id as
  // `dbMessageIdentifier`.
  const addRow = (added: PubkeyType[], hasHistory: boolean, sentAt: number) =>
    ClosedGroup.addUpdateMessage({
      convo,
      diff: { type: 'add', added, withHistory: hasHistory },
      sentAt,
      expireUpdate: getExpireDetailsForOutgoingMessage(convo),
    });
  const shared = { convo, adminSecretKey, groupPk: convo.id as GroupPubkeyType };
  const messages: Array<GroupUpdateMemberChangeMessage | null> = [];
  // If the application ended while members were being added, this runs again. Skip notices that were sent
  // before.
  if (withHistory.length > 0) {
    const row = await addRow(withHistory, true, now);
    const details = { ...shared, withHistory, createAtNetworkTimestamp: now };
    if (!row.get('sent')) {
      messages.push(
        await GroupUpdateMessageFactory.getWithHistoryControlMessage({
          ...details,
          dbMessageIdentifier: row.id,
        }),
      );
    }
  }
  if (withoutHistory.length > 0) {
    // The offset doesn't depend on the first list. With `now` at 1000 this notice has the time
    // 1001 even if `withHistory` is empty, so a resumed run with fewer members still arrives at
    // the same time.
    const createAtNetworkTimestamp = now + 1;
    const row = await addRow(withoutHistory, false, createAtNetworkTimestamp);
    const details = { ...shared, withoutHistory, createAtNetworkTimestamp };
    if (!row.get('sent')) {
      messages.push(
        await GroupUpdateMessageFactory.getWithoutHistoryControlMessage({
          ...details,
          dbMessageIdentifier: row.id,
        }),
      );
    }
  }
  // May be empty if both notices were sent before; the caller then still pushes the configuration.
  return messages;
}

/**
 * Last step of removing and adding. It saves the configuration again to include what has changed
 * since the first save, and dates the activity to the change itself, not to the end of the upload.
 */
async function raise(convo: ConversationModel, timestamp: number): Promise<void> {
  await saveDumpsToDb(convo.id);
  convo.noteActivity(timestamp);
  await convo.commit();
}
