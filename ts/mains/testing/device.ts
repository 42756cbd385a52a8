/**
 * A whole messenger without a screen, in a process of its own: device.ts DEPLOYMENT ACCOUNT FOLDER
 *
 * It polls and pushes only when it is told to, so that a test knows who has heard of what.
 */
import '../start/answers';
import { Data } from '../../data/data';
import { setupI18n } from '../../localization/i18n';
import { AttachmentDownloads } from '../../messaging/attachments/download_queue';
import { saveChangedDumps } from '../../messaging/config_sync/save_dumps';
import { handleAcceptConversationRequestWithoutConfirm } from '../../messaging/conversations/accept_request';
import { BlockedNumberController } from '../../messaging/conversations/blocked_contacts';
import { markAllAsRead } from '../../messaging/conversations/read_state';
import { ConvoHub } from '../../messaging/conversations/registry';
import { deleteGroup } from '../../messaging/conversations/remove/group';
import { delete1o1 } from '../../messaging/conversations/remove/private_chat';
import {
  changeGroupName,
  deleteGroupMessagesBeforeNow,
} from '../../messaging/groups/change_details';
import { changeGroupMembers } from '../../messaging/groups/change_members';
import { createGroup } from '../../messaging/groups/create_group';
import { getLoadedGroup } from '../../messaging/groups/loaded_groups';
import { promoteUsersInGroup } from '../../messaging/groups/promote_members';
import { UserSync } from '../../messaging/jobs/user_sync';
import { loadMessaging } from '../../messaging/load_messaging';
import { ProfileManager } from '../../messaging/profiles/profile_manager';
import { waitForFollowUps } from '../../messaging/receiving/follow_up';
import { pollOnceForKey } from '../../messaging/receiving/polling/poll_key';
import { getSwarmPollingInstance } from '../../messaging/receiving/polling/swarm_poller';
import { failBrokenOffMessages } from '../../messaging/sending/broken_off';
import { MessageQueue } from '../../messaging/sending/queue/message_queue';
import { readPendingIds } from '../../messaging/sending/queue/pending_message_cache';
import { sendMessage } from '../../messaging/sending/send_from_conversation';
import { publishIsOnline } from '../../network/onions/network_status';
import { NetworkTime } from '../../network/storage/network_time';
import { connectClient } from '../../network/testing/connect_client';
import { serveActions } from '../../node/testing/remote_actions';
import type { GroupPubkeyType, PubkeyType } from '../../shared/pub_key';
import { goOnWhereTheLastRunEnded } from '../start/last_run';
import { communityActions } from './community_actions';

const [deployment, accountNumber, folder] = process.argv.slice(2);
const { accountId } = await connectClient(JSON.parse(deployment), Number(accountNumber), folder);
await setupI18n({ crowdinLocale: 'en' });
await failBrokenOffMessages(readPendingIds());
await loadMessaging();
await goOnWhereTheLastRunEnded();
await find(accountId);
publishIsOnline(true);
await AttachmentDownloads.start();

function find(id: string) {
  return ConvoHub.use().getOrCreateAndWait(id, 'private');
}

export const actions = {
  ...communityActions,
  getAccountId: async () => accountId,
  async poll() {
    await pollOnceForKey([accountId, 'private']);
    await waitForFollowUps();
    for (const { pubkey } of getSwarmPollingInstance().getTrackedGroups()) {
      await pollOnceForKey([pubkey.key, 'groupv2']);
    }
    await waitForFollowUps();
  },
  push: UserSync.pushChangesToUserSwarmIfNeeded,
  rename: ProfileManager.updateOurProfileDisplayName,
  write: async (id: string, body: string) => sendMessage(await find(id), { body }),
  /** What waited when the last run ended. */
  resend: async () => MessageQueue.use().processAllPending(),
  /** All that both have written, the oldest first. */
  async readChat(id: string) {
    const what = { conversationId: id, limit: 100_000, skipTimerInit: true };
    const messages = (await Data.getLastMessagesByConversation(what)).reverse();
    return messages.flatMap(message => {
      const { text, direction, status } = message.getPropsForMessage();
      return text ? [{ text, direction, status }] : [];
    });
  },
  nickname: async (id: string, name: string) => (await find(id)).setNickname(name, true),
  pin: async (id: string, isPinned: boolean) =>
    void (await (await find(id)).setPriorityFromWrapper(isPinned ? 1 : 0)),
  block: async (id: string, isBlocked: boolean) =>
    BlockedNumberController.setBlocked(id, isBlocked),
  read: async (id: string) => markAllAsRead(await find(id)),
  markUnread: async (id: string) => (await find(id)).markAsUnread(true),
  accept: async (id: string) =>
    handleAcceptConversationRequestWithoutConfirm({
      convoId: id,
      approvalMessageTimestamp: NetworkTime.now(),
    }),
  createGroup: (groupName: string, others: string[]) =>
    createGroup({
      groupName,
      members: [...others, accountId],
      us: accountId,
      inviteAsAdmin: false,
    }),
  writeToGroup: async (groupPk: string, body: string) =>
    sendMessage(ConvoHub.use().getOrThrow(groupPk), { body }),
  changeMembers: (
    groupPk: GroupPubkeyType,
    change: { add?: string[]; addWithHistory?: string[]; remove?: string[] },
  ) =>
    changeGroupMembers({
      groupPk,
      addMembersWithHistory: (change.addWithHistory ?? []) as PubkeyType[],
      addMembersWithoutHistory: (change.add ?? []) as PubkeyType[],
      removeMembers: (change.remove ?? []) as PubkeyType[],
      alsoRemoveMessages: false,
    }),
  promote: (groupPk: GroupPubkeyType, id: string) =>
    promoteUsersInGroup({ groupPk, toPromote: [id as PubkeyType] }),
  renameGroup: (groupPk: GroupPubkeyType, newName: string) =>
    changeGroupName({ groupPk, newName, newDescription: '' }),
  clearGroup: (groupPk: GroupPubkeyType) =>
    deleteGroupMessagesBeforeNow({ groupPk, messagesWithAttachmentsOnly: false }),
  leaveGroup: (groupPk: GroupPubkeyType) =>
    deleteGroup(groupPk, {
      sendLeaveMessage: true,
      fromSyncMessage: false,
      deletionType: 'doNotKeep',
      deleteAllMessagesOnSwarm: false,
      forceDestroyForAllMembers: false,
      clearFetchedHashes: true,
    }),
  /** What the user sees of a group. */
  async lookAtGroup(groupPk: GroupPubkeyType) {
    const convo = ConvoHub.use().get(groupPk);
    if (!convo) return null;
    const group = getLoadedGroup(groupPk);
    const stored = await Data.getMessagesByConversation(groupPk, { messageId: null });
    return {
      name: convo.getRealVessaUsername(),
      isApproved: convo.isApproved(),
      isKicked: convo.isKickedFromGroup(),
      members: (group?.members ?? [])
        .map(({ pubkeyHex, memberStatus }) => `${pubkeyHex} ${memberStatus}`)
        .sort(),
      messages: stored.messages.flatMap(message => message.get('body') || []).sort(),
    };
  },
  remove: (id: string) => delete1o1(id, { justHidePrivate: false, keepMessages: false }),
  /** What the user sees of a chat. */
  async look(id: string) {
    const convo = ConvoHub.use().get(id);
    if (!convo) return null;
    const props = convo.getConversationModelProps();
    return {
      name: convo.getRealVessaUsername(),
      nickname: convo.getNickname(),
      priority: convo.getPriority(),
      isBlocked: convo.isBlocked(),
      isApproved: convo.isApproved(),
      didApproveMe: convo.didApproveMe(),
      unreadCount: props.unreadCount ?? 0,
      isMarkedUnread: convo.isMarkedUnread(),
      messages: (await Data.getMessagesByConversation(id, { messageId: null })).messages.map(
        message => message.get('body'),
      ),
    };
  },
  /** As when the user ends it. */
  async quit() {
    await saveChangedDumps();
    setTimeout(() => process.exit());
  },
};
export type Actions = typeof actions;

serveActions(actions);
