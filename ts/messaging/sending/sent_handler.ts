/** Writes on a stored message what became of its sending. Whatever has no stored message is nobody's concern. */
import union from 'lodash/union.js';
import { PellamService } from '../../../protos';
import { Data } from '../../data/data';
import { UserUtils } from '../../identity/user';
import { PubKey } from '../../shared/pub_key';
import { log } from '../../util/logger';
import { updateLastMessage } from '../conversations/last_message';
import { checkForExpiringOutgoingMessage } from '../disappearing/countdowns';
import type { MessageModel } from '../messages/message';
import { sendSyncMessage } from '../messages/sync_copy';
import { failOrWait } from './waiting_messages';

export const MessageSentHandler = {
  handleSwarmMessageSentSuccess,
  handleSwarmMessageSentFailure,
  handlePublicMessageSentSuccess,
  handlePublicMessageSentFailure,
};

interface SentMessage {
  /** the account or group that it went to */
  device: string;
  dbMessageIdentifier: string;
}

interface StoredMessage extends SentMessage {
  /** the content; null where no other device needs a copy */
  plainTextBuffer: Uint8Array | null;
  sentAtMs: number;
  /** by the clock of a node */
  storedAtServerMs: number;
  storedHash: string;
}

/** Ends when our other devices have their copy, too. */
async function handleSwarmMessageSentSuccess(sent: StoredMessage): Promise<void> {
  const { device, plainTextBuffer, sentAtMs, storedAtServerMs } = sent;
  const message = await findMessage(sent);
  if (!message) return;
  const isOurDevice = UserUtils.isUsFromCache(device);
  const isGroup = PubKey.is03Pubkey(device);
  const isSentAgain = isOurDevice && Boolean(message.get('sentSync'));
  message.set({
    sent_at: sentAtMs,
    sent: true,
    sent_to: union(message.get('sent_to'), [device]),
    errors: undefined,
    ...((isSentAgain || isGroup) && { synced: true }),
  });
  message.updateMessageHash(sent.storedHash);
  if (!isSentAgain) {
    // a node whose clock is behind would end the countdown before it has begun
    const effectivelyStoredAtMs = Math.max(storedAtServerMs, sentAtMs);
    checkForExpiringOutgoingMessage({ message, effectivelyStoredAtMs });
  }
  const isStillThere = await message.commit();
  refreshPreview(message);
  const needsCopy = !isOurDevice && !isGroup && isStillThere && !message.isMarkedAsDeleted();
  if (needsCopy && plainTextBuffer) await sendCopy(message, plainTextBuffer, sentAtMs);
}

/** Without a copy, the message is no less sent. */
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
  if (!message) return;
  if (UserUtils.isUsFromCache(sent.device) && !message.get('sync')) {
    message.set({ sentSync: false });
  }
  if (message.getExpirationType() && message.getExpireTimerSeconds() > 0) {
    // it stays until it is sent again
    message.setMessageExpirationStartTimestamp(undefined);
    message.setExpiresAt(undefined);
  }
  await saveFailure(message, error);
}

/**
 * Our other devices read it in the community. One that was sent more than once is known by its first id,
 * whichever answer comes last.
 */
async function handlePublicMessageSentSuccess(
  dbMessageIdentifier: string,
  { serverId, serverTimestamp }: { serverId: number; serverTimestamp: number },
): Promise<void> {
  const message = await Data.getMessageById(dbMessageIdentifier);
  if (!message) {
    log.error('a message was posted to a community, but it is gone here');
    return;
  }
  const isFirst = serverId <= (message.get('serverId') ?? serverId);
  message.set({
    ...(isFirst && { serverId, serverTimestamp, sent_at: serverTimestamp }),
    sent: true,
    sync: true,
    synced: true,
    sentSync: true,
    errors: undefined,
  });
  await message.commit();
  refreshPreview(message);
}

async function handlePublicMessageSentFailure(
  { dbMessageIdentifier }: Pick<SentMessage, 'dbMessageIdentifier'>,
  error: unknown,
): Promise<void> {
  const message = await Data.getMessageById(dbMessageIdentifier);
  if (message) await saveFailure(message, error);
}

/** Nothing for the copy of a message to somebody else, whose fate is another. */
async function findMessage({
  device,
  dbMessageIdentifier,
}: SentMessage): Promise<MessageModel | undefined> {
  const message = await Data.getMessageById(dbMessageIdentifier);
  const isCopy = UserUtils.isUsFromCache(device) && message?.getConversationId() !== device;
  return message && !isCopy ? message : undefined;
}

async function saveFailure(message: MessageModel, error: unknown): Promise<void> {
  message.set({ sent: true });
  await failOrWait(message, error instanceof Error ? error : new Error(String(error)));
  refreshPreview(message);
}

function refreshPreview(message: MessageModel): void {
  const convo = message.getConversation();
  if (convo) updateLastMessage(convo);
}
