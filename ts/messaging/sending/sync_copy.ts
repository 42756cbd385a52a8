/**
 * Sends a copy of each sent message to our other devices. Messages to groups and communities need none, since
 * all members receive them.
 */
import { PellamService } from '../../../protos';
import { UserUtils } from '../../identity/user';
import { SnodeNamespaces } from '../../network/storage/namespaces';
import { checkForExpireUpdateInContentMessage } from '../disappearing/rules';
import type { MessageModel } from '../messages/message';
import { buildSyncMessage } from './content/build_sync_message';
import { type RawMessage, toRawMessage } from './content/raw_message';
import { pendingMessages } from './queue/pending_message_cache';
import { storeOnSwarm } from './store_on_swarm';

const { EXPIRATION_TIMER_UPDATE } = PellamService.DataMessage.Flags;

/**
 * Sends the copy now, but never twice. Rejects if that fails; the caller decides what this means for the
 * message.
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
    await storeNowOrLater(toRawMessage(us, copy, SnodeNamespaces.Default));
  }
  message.set({ sentSync: true });
  await message.commit();
}

/**
 * Sends a copy now. If that fails, queues it and rejects. Queued copies are sent after the next message that
 * succeeds, or at the next start.
 */
async function storeNowOrLater(copy: RawMessage): Promise<void> {
  try {
    await storeOnSwarm(copy);
  } catch (error) {
    await pendingMessages.add(copy);
    throw error;
  }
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
