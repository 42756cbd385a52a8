/**
 * Saves the result of sending in the stored message: sent, failed, or waiting for the network. Ignores
 * messages without a database row.
 */
import union from 'lodash/union.js';
import { PellamService } from '../../../protos';
import { UserUtils } from '../../identity/user';
import { setIsOnlineIfDifferent } from '../../network/insecure_node_fetch';
import { hasTimedOut } from '../../network/network_errors';
import { isNetworkOnline } from '../../network/onions/network_status';
import { askForNetworkTime } from '../../network/storage/batch_requests';
import { tell } from '../../shared/events';
import { MessageDeletedType } from '../../shared/message_records';
import { PubKey } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { updateLastMessage } from '../conversations/last_message';
import { checkForExpiringOutgoingMessage } from '../disappearing/countdowns';
import { commitStoredMessages, type MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import { findStoredPosts } from '../messages/stored_posts';
import { announceFailure } from '../notifications/announcements';
import { changeSentAt } from './change_sent_at';
import { isRecent } from './queue/sending_rules';
import { sendSyncMessage } from './sync_copy';

export const MessageSentHandler = {
  handleSwarmMessageSentSuccess,
  handleSwarmMessageSentFailure,
  handlePublicMessageSentSuccess,
  handlePublicMessageSentFailure,
};

interface SentMessage {
  /** The account or group that the message was sent to. */
  device: string;
  dbMessageIdentifier: string;
}

interface StoredMessage extends SentMessage {
  /** The encoded content. Null if our other devices need no copy. */
  plainTextBuffer: Uint8Array | null;
  sentAtMs: number;
  /** By the clock of the node. */
  storedAtServerMs: number;
  storedHash: string;
}

/** Marks a message as sent, and then sends a copy to our other devices. */
async function handleSwarmMessageSentSuccess(sent: StoredMessage): Promise<void> {
  const { device, plainTextBuffer, sentAtMs, storedAtServerMs } = sent;
  const message = await findMessage(sent);
  if (!message) return;
  const isOurDevice = UserUtils.isUsFromCache(device);
  const isGroup = PubKey.is03Pubkey(device);
  const isSentAgain = isOurDevice && Boolean(message.get('sentSync'));
  changeSentAt(message, sentAtMs);
  message.set({
    sent: true,
    sent_to: union(message.get('sent_to'), [device]),
    errors: undefined,
    ...((isSentAgain || isGroup) && { synced: true }),
  });
  message.updateMessageHash(sent.storedHash);
  if (!isSentAgain) {
    // Use the later time: if the node's clock is slow, its time would make the message expire too early.
    const effectivelyStoredAtMs = Math.max(storedAtServerMs, sentAtMs);
    checkForExpiringOutgoingMessage({ message, effectivelyStoredAtMs });
  }
  const isStillThere = await message.commit();
  refreshPreview(message);
  const isDeletedForEveryone = message.get('isDeleted') === MessageDeletedType.deletedGlobally;
  const needsCopy = !isOurDevice && !isGroup && isStillThere && !isDeletedForEveryone;
  if (needsCopy && plainTextBuffer) await sendCopy(message, plainTextBuffer, sentAtMs);
  // Send the reactions last, so that our other devices get the message before them.
  if (message.getReacts()) tell('sentWithReactions', message.id);
}

/** Queues a copy for our other devices. Only logs errors, since the message itself has been sent. */
async function sendCopy(
  message: MessageModel,
  plainTextBuffer: Uint8Array,
  sentAtMs: number,
): Promise<void> {
  try {
    const content = PellamService.Content.decode(plainTextBuffer);
    if (content.dataMessage) await sendSyncMessage(message, content, sentAtMs);
  } catch (error) {
    log.warn('Got an error while trying to sendSyncMessage():', error);
  }
}

async function handleSwarmMessageSentFailure(sent: SentMessage, error: unknown): Promise<void> {
  const message = await findMessage(sent);
  // If a poll has returned the message by now, it was stored although no node has confirmed that. So don't
  // mark it as failed.
  if (!message || (message.get('sent') && message.getMessageHash())) return;
  if (UserUtils.isUsFromCache(sent.device) && !message.get('sync')) {
    message.set({ sentSync: false });
  }
  if (message.getExpirationType() && message.getExpireTimerSeconds() > 0) {
    // A failed message does not expire until it is sent again.
    message.setMessageExpirationStartTimestamp(undefined);
    message.setExpiresAt(undefined);
  }
  message.set({ sent: true });
  await saveFailure(message, error);
}

/**
 * Marks a message in a community as sent. If it was posted more than once, keeps the lowest server id,
 * because others only see the first copy. Our other devices need no copy, since they read the community
 * themselves.
 */
async function handlePublicMessageSentSuccess(
  dbMessageIdentifier: string,
  { serverId, serverTimestamp }: { serverId: number; serverTimestamp: number },
): Promise<void> {
  const message = await StoredMessages.getMessageById(dbMessageIdentifier);
  if (!message) {
    log.error('handlePublicMessageSentSuccess: the posted message is not in the database any more');
    return;
  }
  const known = message.get('serverId') ?? Number.POSITIVE_INFINITY;
  const isFirst = serverId <= known;
  if (isFirst) changeSentAt(message, serverTimestamp);
  message.set({
    ...(isFirst && { serverId, serverTimestamp }),
    sent: true,
    sync: true,
    synced: true,
    sentSync: true,
    errors: undefined,
  });
  await message.commit();
  // A server that has lost an older post may give its id to this one. `findStoredPosts` then removes the id
  // from the older post.
  if (isFirst) await findStoredPosts(message.getConversationId(), [{ serverId, serverTimestamp }]);
  refreshPreview(message);
  // Send our reactions. Until now, they were only stored here, or belong to a copy that will be deleted.
  if (serverId < known && message.getReacts()) tell('sentWithReactions', message.id);
}

async function handlePublicMessageSentFailure(
  { dbMessageIdentifier }: Pick<SentMessage, 'dbMessageIdentifier'>,
  error: unknown,
): Promise<void> {
  const message = await StoredMessages.getMessageById(dbMessageIdentifier);
  // If a poll has returned the message by now, the server has it, and only the answer got lost.
  if (!message || message.get('serverId')) return;
  message.set({ sent: true });
  await saveFailure(message, error);
}

/**
 * Returns the stored message. Returns undefined for the sync copy that went to our other devices: its result
 * must not overwrite that of the message itself.
 */
async function findMessage({
  device,
  dbMessageIdentifier,
}: SentMessage): Promise<MessageModel | undefined> {
  const message = await StoredMessages.getMessageById(dbMessageIdentifier);
  const isCopy = UserUtils.isUsFromCache(device) && message?.getConversationId() !== device;
  return message && !isCopy ? message : undefined;
}

/**
 * Marks a message as failed. If there is no network, it waits instead: it still shows as "sending", and is
 * sent when the network is back.
 */
export async function saveFailure(message: MessageModel, error: unknown): Promise<void> {
  const canWait = !message.isControlMessage() && isRecent(message.getSentAt());
  if (!canWait || !(await isWorthWaiting(message, error))) {
    await markAsFailed(message, error instanceof Error ? error : new Error(String(error)));
    return;
  }
  message.set({ sent: false, errors: undefined });
  const isStillThere = await message.commit();
  refreshPreview(message);
  if (!isStillThere) return;
  log.info(`${message.idForLogging()} waits for the network`);
  tell('messageWaits', message.id);
}

/** The ids of messages that are sent again after a time-out, although there is a network. */
const timedOut = new Set<string>();

/** Returns true if the network is the cause of the error, and not the message or a server. */
async function isWorthWaiting({ id }: MessageModel, error: unknown): Promise<boolean> {
  if (!isNetworkOnline()) return true;
  if (!hasTimedOut(error)) return false;
  // When a connection breaks off, requests may hang for minutes before the system reports it.
  if (!(await askForNetworkTime())) {
    setIsOnlineIfDifferent(false);
    return true;
  }
  // Either the network is back, or only this server hangs. So send the message once more.
  const isFirstTime = !timedOut.has(id);
  timedOut.add(id);
  return isFirstTime;
}

/** Marks a message as failed. After that, only "Resend" sends it again. */
export async function markAsFailed(message: MessageModel, error: Error): Promise<void> {
  await message.saveErrors(error);
  refreshPreview(message);
  announceFailure(message);
}

/**
 * Marks messages as failed because the application ended before they were sent. Does not update the screens,
 * since the conversations may not be loaded yet.
 */
export async function markAsInterrupted(messages: MessageModel[]): Promise<void> {
  for (const message of messages) {
    message.set({ errors: 'Error - "The application ended before the message was sent"' });
  }
  await commitStoredMessages(messages, false);
}

function refreshPreview(message: MessageModel): void {
  const convo = message.getConversation();
  if (convo) updateLastMessage(convo);
}
