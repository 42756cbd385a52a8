/** Actions of a device in groups. They call the same functions as the screens. */

import { UserUtils } from '../../identity/user';
import { ConvoHub } from '../../messaging/conversations/registry';
import { setDisappearingMessagesByConvoId } from '../../messaging/disappearing/set_timer';
import {
  changeGroupName,
  deleteGroupMessagesBeforeNow,
} from '../../messaging/groups/change_details';
import { changeGroupMembers } from '../../messaging/groups/change_members';
import { changeGroupPicture } from '../../messaging/groups/change_picture';
import { createGroup } from '../../messaging/groups/create_group';
import { leaveGroup } from '../../messaging/groups/leave_group';
import { getLoadedGroup } from '../../messaging/groups/loaded_groups';
import { promoteUsersInGroup } from '../../messaging/groups/promote_members';
import { GroupInvite } from '../../messaging/jobs/group_invite';
import { GROUP_RUNNERS } from '../../messaging/jobs/start_runners';
import { deleteMessagesEverywhere } from '../../messaging/messages/delete/delete_everywhere';
import type { MessageModel } from '../../messaging/messages/message';
import { getMessagePropStatus } from '../../messaging/messages/render_props/message_props';
import { StoredMessages } from '../../messaging/messages/stored_messages';
import { getSwarmPollingInstance } from '../../messaging/receiving/polling/swarm_poller';
import { sendMessage } from '../../messaging/sending/send_message';
import type { GroupPubkeyType, PubkeyType } from '../../shared/pub_key';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';

/**
 * Pass either remove or removeWithMessages in one change, since the call below carries a single
 * list of removals and one flag that applies to all of it.
 */
interface MemberChange {
  add?: string[];
  addWithHistory?: string[];
  remove?: string[];
  removeWithMessages?: string[];
}

/**
 * Callers rely on the newest message coming first: lookAtGroup reverses the notices to get them in
 * the order in which they happened. Messages beyond the limit would be absent from every result
 * built on this.
 */
async function readMessages(groupPk: string): Promise<MessageModel[]> {
  const what = { conversationId: groupPk, limit: 100_000, skipTimerInit: true };
  return StoredMessages.getLastMessagesByConversation(what);
}

/**
 * A group without a cached entry counts as over too, so a conversation that outlives its entry
 * does not appear in listGroups.
 */
function isOver(groupPk: string): boolean {
  const entry = UserGroupsWrapperActions.getCachedGroup(groupPk as GroupPubkeyType);
  return !entry || entry.kicked || entry.destroyed;
}

/**
 * Turns a message into zero or more short texts, so that flatMap drops ordinary messages. A timer
 * update without a duration gives "timer 0". A group update gives one text per field: { name:
 * 'Choir 5' } becomes "name Choir 5", and a list of ids is joined by commas.
 */
function describeNotice(message: MessageModel): string[] {
  const timer = message.get('expirationTimerUpdate');
  if (timer) return [`timer ${timer.expireTimer ?? 0}`];
  return Object.entries(message.get('group_update') ?? {}).map(([kind, what]) => `${kind} ${what}`);
}

/**
 * Tests call these by name from another process, as in device.do('promote', groupPk, id), so
 * renaming a key also changes what the tests must ask for.
 */
export const groupActions = {
  createGroup: (groupName: string, others: string[]) => {
    const us = UserUtils.getOurPubKeyStrFromCache();
    // The caller lists only the other people; our own id is appended here, so it must not be among
    // them.
    return createGroup({ groupName, members: [...others, us], us, inviteAsAdmin: false });
  },
  // Being async, it reports an unknown group as a rejected promise and not as an exception at the
  // call.
  writeToGroup: async (groupPk: string, body: string) =>
    sendMessage(ConvoHub.use().getOrThrow(groupPk), { body }),
  // Missing lists become empty ones. For example, { removeWithMessages: [id] } gives removeMembers
  // [id] and alsoRemoveMessages true, while { remove: [id] } gives the same list with false.
  changeMembers: (groupPk: GroupPubkeyType, change: MemberChange) =>
    changeGroupMembers({
      groupPk,
      addMembersWithHistory: (change.addWithHistory ?? []) as PubkeyType[],
      addMembersWithoutHistory: (change.add ?? []) as PubkeyType[],
      removeMembers: (change.remove ?? change.removeWithMessages ?? []) as PubkeyType[],
      alsoRemoveMessages: Boolean(change.removeWithMessages),
    }),
  promote: (groupPk: GroupPubkeyType, id: string) =>
    promoteUsersInGroup({ groupPk, toPromote: [id as PubkeyType] }),
  /** Invites members again if they have not accepted their invitation. */
  async inviteAgain(groupPk: GroupPubkeyType) {
    // Only the ending of the status is tested: INVITE_SENT matches and INVITE_ACCEPTED does not. A
    // group that is not loaded has no members here, so nothing is queued.
    const waiting = (getLoadedGroup(groupPk)?.members ?? []).filter(({ memberStatus }) =>
      /_(FAILED|NOT_SENT|SENT)$/.test(memberStatus),
    );
    for (const { pubkeyHex, nominatedAdmin } of waiting) {
      const member = pubkeyHex as PubkeyType;
      // Jobs are added one after another. The nominated role is passed on, so that a future admin
      // is not invited again as an ordinary member.
      await GroupInvite.addJob({ groupPk, member, inviteAsAdmin: nominatedAdmin });
    }
  },
  renameGroup: (groupPk: GroupPubkeyType, newName: string) =>
    changeGroupName({ groupPk, newName, newDescription: '' }),
  changePicture: (groupPk: GroupPubkeyType, objectUrl: string) =>
    changeGroupPicture({ groupPk, objectUrl }),
  // The timespan is in seconds: 86_400 is one day.
  setGroupTimer: (groupPk: GroupPubkeyType, timespanSeconds: number) =>
    setDisappearingMessagesByConvoId(groupPk, {
      expirationMode: 'deleteAfterSend',
      timespanSeconds,
    }),
  clearGroup: (groupPk: GroupPubkeyType) =>
    deleteGroupMessagesBeforeNow({ groupPk, messagesWithAttachmentsOnly: false }),
  // Messages are found by their exact text, so all copies of a repeated text are chosen. The
  // random tests avoid this by numbering their texts.
  async deleteFromGroup(groupPk: GroupPubkeyType, body: string) {
    const chosen = (await readMessages(groupPk)).filter(message => message.get('body') === body);
    return deleteMessagesEverywhere(ConvoHub.use().getOrThrow(groupPk), chosen);
  },
  leaveGroup: (groupPk: GroupPubkeyType) => leaveGroup(groupPk, 'leave'),
  destroyGroup: (groupPk: GroupPubkeyType) => leaveGroup(groupPk, 'destroy'),
  /** Simulates waking up after a night, so that the last poll of the groups is long ago. */
  wakeUp: async () => {
    const poller = getSwarmPollingInstance();
    // Time 1 lies just after the start of 1970, so the time since the last poll looks like
    // decades.
    for (const { pubkey } of poller.getTrackedGroups()) poller.forcePolledTimestamp(pubkey.key, 1);
  },
  /** Returns the groups in the chat list. */
  listGroups: async () =>
    ConvoHub.use()
      .getConversations()
      .filter(convo => convo.isClosedGroupV2() && convo.getActiveAt() && !isOver(convo.id))
      .map(({ id }) => id as GroupPubkeyType),
  /** The number of unfinished jobs for groups. */
  countGroupJobs: async () =>
    GROUP_RUNNERS.reduce((count, runner) => count + runner.getScheduledJobs().length, 0),
  /** Returns a group as the user sees it. */
  async lookAtGroup(groupPk: GroupPubkeyType) {
    const convo = ConvoHub.use().get(groupPk);
    if (!convo) return null;
    // The entry can be missing although the conversation exists. Then isAdmin and isDestroyed are
    // false, and the rest still comes from the conversation and the stored messages.
    const entry = UserGroupsWrapperActions.getCachedGroup(groupPk);
    const stored = await readMessages(groupPk);
    // Members and messages are sorted, so that two devices can be compared even if they received
    // things in a different order; notices keep their order in time. Each member is "id status"
    // with one space, which readStatuses splits again. Messages with the status 'error' and those
    // without text are left out.
    return {
      name: convo.getRealVessaUsername(),
      picture: convo.getAvatarPointer() ?? null,
      timer: convo.getExpireTimer() ?? 0,
      isApproved: convo.isApproved(),
      isAdmin: Boolean(entry?.secretKey?.length),
      isKicked: convo.isKickedFromGroup(),
      isDestroyed: Boolean(entry?.destroyed),
      members: (getLoadedGroup(groupPk)?.members ?? [])
        .map(({ pubkeyHex, memberStatus }) => `${pubkeyHex} ${memberStatus}`)
        .sort(),
      notices: stored.flatMap(describeNotice).reverse(),
      messages: stored
        .filter(message => getMessagePropStatus(message) !== 'error')
        .flatMap(message => message.get('body') || [])
        .sort(),
    };
  },
};
