/**
 * A complete messenger without screens in its own process: device.ts DEPLOYMENT ACCOUNT FOLDER
 *
 * It polls and pushes only on request, so that tests control what each device knows. DEVICE_LOGS names a
 * folder for its log.
 */
import { appendFileSync } from 'node:fs';
import path from 'node:path';
import { format } from 'node:util';
import '../start/callbacks';
import { setupI18n } from '../../localization/i18n';
import { AttachmentDownloads } from '../../messaging/attachments/download_queue';
import { saveChangedDumps } from '../../messaging/config_sync/save_dumps';
import { handleAcceptConversationRequestWithoutConfirm } from '../../messaging/conversations/accept_request';
import { BlockedNumberController } from '../../messaging/conversations/blocked_contacts';
import { declineConversationWithoutConfirm } from '../../messaging/conversations/decline_request';
import { markAllAsRead } from '../../messaging/conversations/read_state';
import { ConvoHub } from '../../messaging/conversations/registry';
import { delete1o1 } from '../../messaging/conversations/remove/private_chat';
import { UserSync } from '../../messaging/jobs/user_sync';
import { loadMessaging } from '../../messaging/load_messaging';
import { deleteMessagesEverywhere } from '../../messaging/messages/delete/delete_everywhere';
import { StoredMessages } from '../../messaging/messages/stored_messages';
import { ProfileManager } from '../../messaging/profiles/profile_manager';
import { pollOnceForKey } from '../../messaging/receiving/polling/poll_key';
import { getSwarmPollingInstance } from '../../messaging/receiving/polling/swarm_poller';
import { waitForReceiving } from '../../messaging/receiving/receiving_work';
import { ReadReceiptMessage } from '../../messaging/sending/content/control_messages';
import { MessageQueue } from '../../messaging/sending/queue/message_queue';
import { readPendingIds } from '../../messaging/sending/queue/pending_message_cache';
import { retrySend } from '../../messaging/sending/resend';
import {
  findInterruptedMessages,
  sendInterruptedMessages,
} from '../../messaging/sending/resume_sending';
import { sendMessage } from '../../messaging/sending/send_message';
import { publishIsOnline } from '../../network/onions/network_status';
import { SnodeNamespaces } from '../../network/storage/namespaces';
import { NetworkTime } from '../../network/storage/network_time';
import { connectClient } from '../../network/testing/connect_client';
import { serveActions } from '../../node/testing/remote_actions';
import { type GroupPubkeyType, PubKey } from '../../shared/pub_key';
import { setLogAtLevel } from '../../util/logger';
import { uuidV4 } from '../../util/uuid';
import { serveImageWorker } from '../../webworker/workers/node/image/serve_image_worker';
import { UserGroupsWrapperActions } from '../../webworker/wrappers/user_groups';
import { goOnWhereTheLastRunEnded } from '../start/last_run';
import { makeAccountActions } from './account_actions';
import { communityActions } from './community_actions';
import { groupActions } from './group_actions';
import { strangerActions } from './stranger_actions';
import { suddenEndActions, watchWrites } from './sudden_end';

/**
 * The first two arguments are Node and the script. The deployment arrives as JSON, the account as
 * a number in text form.
 */
const [deployment, accountNumber, folder] = process.argv.slice(2);
if (process.env.DEVICE_LOGS) {
  // The process id keeps the runs of one account apart, so a restarted device does not write into
  // its earlier log.
  const file = path.join(process.env.DEVICE_LOGS, `${accountNumber}-${process.pid}.log`);
  setLogAtLevel((_level, ...args) => {
    // Written synchronously, so that the lines before a sudden end of the process are in the file.
    appendFileSync(file, `${new Date().toISOString()} ${format(...args)}\n`);
  });
}
/**
 * The steps from here on run in order, and each await holds back the rest. The log is set up
 * before, so it also covers connecting.
 */
const { accountId, database } = await connectClient(
  JSON.parse(deployment),
  Number(accountNumber),
  folder,
);
watchWrites();
// The path is relative to the working directory, so start the process in the folder that contains
// dist.
serveImageWorker(database.main, path.resolve('dist/node/image_worker.mjs'));
// A fixed language keeps the texts that tests compare the same on every computer.
await setupI18n({ crowdinLocale: 'en' });
// Looks up what the last run left unsent, before messaging is loaded. Sending it is left to the
// resend action.
await findInterruptedMessages(readPendingIds());
await loadMessaging();
await goOnWhereTheLastRunEnded();
// Makes sure that the chat with ourselves exists, because other code looks it up and throws if it
// is missing.
await find(accountId);
publishIsOnline(true);
await AttachmentDownloads.start();

/**
 * Creates the chat if there is none. Actions that use this can therefore address someone the
 * device has not met, but they suit only private chats, not groups or rooms.
 */
function find(id: string) {
  return ConvoHub.use().getOrCreateAndWait(id, 'private');
}

/** Returns all messages of a chat, oldest first. */
async function readMessages(conversationId: string) {
  const what = { conversationId, limit: 100_000, skipTimerInit: true };
  return (await StoredMessages.getLastMessagesByConversation(what)).reverse();
}

/**
 * What a test can ask of this device, gathered from several files. Order matters: if two sets use
 * the same name, the later one wins, and the actions written out below win over those spread here.
 */
export const actions = {
  ...makeAccountActions(database),
  ...communityActions,
  ...groupActions,
  ...strangerActions,
  ...suddenEndActions,
  getAccountId: async () => accountId,
  async poll() {
    // Our own messages come first and are processed before the loop, because they may bring groups
    // that the device does not know yet.
    await pollOnceForKey([accountId, 'private']);
    await waitForReceiving();
    for (const { pubkey } of getSwarmPollingInstance().getTrackedGroups()) {
      const group = UserGroupsWrapperActions.getCachedGroup(pubkey.key as GroupPubkeyType);
      // A group whose invitation is still open is left out. A group that is missing from the cache
      // is polled.
      if (!group?.invitePending) await pollOnceForKey([pubkey.key, 'groupv2']);
    }
    // Waits for the messages of the groups too, so that a test sees their effect as soon as poll
    // resolves.
    await waitForReceiving();
  },
  push: UserSync.pushChangesToUserSwarmIfNeeded,
  /** Tells the device whether there is a network. */
  setOnline: async (isOnline: boolean) => void publishIsOnline(isOnline),
  rename: ProfileManager.updateOurProfileDisplayName,
  write: async (id: string, body: string) => sendMessage(await find(id), { body }),
  async sendReadReceipt(id: string) {
    // Makes a receipt by hand, so no message has to be received or read first. Its time comes from
    // the network, not from the computer's clock.
    const content = { timestamps: [1234], createAtNetworkTimestamp: NetworkTime.now() };
    const receipt = new ReadReceiptMessage({ ...content, dbMessageIdentifier: uuidV4() });
    await MessageQueue.use().sendToPubKey(PubKey.cast(id), receipt, SnodeNamespaces.Default);
  },
  /** Sends the messages that were waiting when the last run ended. */
  async resend() {
    // The same two steps as at the start of the main window, but on request and without its delay.
    MessageQueue.use().processAllPending();
    await sendInterruptedMessages();
  },
  /** Presses "Resend" on each failed message. */
  async resendFailed(id: string) {
    // Goes through the chat one message at a time, so the messages are sent again in their old
    // order.
    for (const message of await readMessages(id)) if (message.hasErrors()) await retrySend(message);
  },
  /** Deletes our message with this text for everyone. Returns false if that has failed. */
  async deleteForEveryone(id: string, body: string) {
    // Takes each message with this text, so a text that occurs twice is deleted twice.
    const chosen = (await readMessages(id)).filter(message => message.get('body') === body);
    // Returns false without asking the network if no message matches.
    return chosen.length > 0 && deleteMessagesEverywhere(await find(id), chosen);
  },
  /** Returns the texts of a chat, oldest first. */
  async readChat(id: string) {
    return (await readMessages(id)).flatMap(message => {
      const { text, direction, status } = message.getPropsForMessage();
      // Messages without text are left out, so the result can be shorter than the chat.
      return text ? [{ text, direction, status }] : [];
    });
  },
  nickname: async (id: string, name: string) => (await find(id)).setNickname(name),
  // Pinning means priority 1, unpinning 0. The result is dropped, so the test gets no value back.
  pin: async (id: string, isPinned: boolean) =>
    void (await (await find(id)).setPriorityFromWrapper(isPinned ? 1 : 0)),
  block: async (id: string, isBlocked: boolean) =>
    BlockedNumberController.setBlocked(id, isBlocked),
  read: async (id: string) => markAllAsRead(await find(id)),
  markUnread: async (id: string) => (await find(id)).markAsUnread(true),
  // Uses the network's time, so that a wrong clock on this computer does not date the approval
  // wrongly.
  accept: async (id: string) =>
    handleAcceptConversationRequestWithoutConfirm({
      convoId: id,
      approvalMessageTimestamp: NetworkTime.now(),
    }),
  remove: (id: string) => delete1o1(id, { justHidePrivate: false, keepMessages: false }),
  // Differs from remove only in justHidePrivate. Both ask for the messages to be deleted.
  removeChat: (id: string) => delete1o1(id, { justHidePrivate: true, keepMessages: false }),
  decline: (id: string, alsoBlock = false) =>
    declineConversationWithoutConfirm({ conversationId: id, alsoBlock }),
  /** Sets the chat to download files automatically, and mutes it. */
  async trust(id: string) {
    const convo = await find(id);
    convo.setIsTrustedForAttachmentDownload(true);
    await convo.setNotificationsFor('disabled', false);
    // Comes last, so that it covers both changes above.
    await convo.commit();
  },
  /** Returns a chat as the user sees it. */
  async look(id: string) {
    // Uses get and not find, because looking must not create the chat. Null means that the device
    // does not have it.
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
      isTrusted: convo.getIsTrustedForAttachmentDownload(),
      isMuted: convo.getNotificationsFor() === 'disabled',
      messages: (
        await StoredMessages.getMessagesByConversation(id, { messageId: null })
      ).messages.map(message => message.get('body')),
    };
  },
  /** Quits normally. */
  async quit() {
    // Must finish before the process ends, or changes to the configuration since the last save
    // would be lost.
    await saveChangedDumps();
    // Exits in a later turn of the event loop, so that this call can still resolve and be answered
    // first.
    setTimeout(() => process.exit());
  },
};
/**
 * Lets tests call the actions of another process with checked names and arguments.
 */
export type Actions = typeof actions;

// Comes after all awaited steps above, so a test gets no answer from a device that is only half
// started.
serveActions(actions);
