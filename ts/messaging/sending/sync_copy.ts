/**
 * Sends a copy of each sent message to our other devices. Messages to groups and communities need none, since
 * all devices of all members receive them.
 */
import { PellamService } from '../../../protos';
import { UserUtils } from '../../identity/user';
import { SnodeNamespaces } from '../../network/storage/namespaces';
import { checkForExpireUpdateInContentMessage } from '../disappearing/rules';
import type { MessageModel } from '../messages/message';
import { buildSyncMessage } from './content/build_sync_message';
import { toRawMessage } from './content/raw_message';
import { pendingMessages } from './queue/pending_message_cache';

const { EXPIRATION_TIMER_UPDATE } = PellamService.DataMessage.Flags;

/**
 * Queues a copy of a sent message for our other devices, unless that was done before. Wait for this function
 * before queueing reactions to the message or its deletion: our other devices have to receive the copy first.
 */
export async function sendSyncMessage(
  message: MessageModel,
  content: PellamService.Content,
  sentTimestamp: number,
): Promise<void> {
  if (message.get('synced') || message.get('sentSync')) return;
  const { dataMessage } = content;
  if (dataMessage && isWorthACopy(dataMessage)) {
    const conversation = message.getConversation();
    if (!conversation) throw new Error('Cannot trigger syncMessage with unknown convo.');
    const copy = buildSyncMessage(
      message.id,
      dataMessage,
      conversation.id,
      sentTimestamp,
      checkForExpireUpdateInContentMessage(content, conversation, null),
    );
    const us = UserUtils.getOurPubKeyFromCache();
    await pendingMessages.add(toRawMessage(us, copy, SnodeNamespaces.Default));
  }
  message.set({ sentSync: true });
  await message.commit();
}

function isWorthACopy(data: PellamService.DataMessage): boolean {
  return Boolean(
    data.body ||
      data.attachments.length ||
      data.flags === EXPIRATION_TIMER_UPDATE ||
      data.communityInvitation?.url ||
      data.reaction,
  );
}
