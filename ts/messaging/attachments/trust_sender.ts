/** Files of strangers are not downloaded until the user trusts the sender. */

import type { ConversationModel } from '../conversations/conversation';
import type { MessageModel } from '../messages/message';
import { StoredMessages } from '../messages/stored_messages';
import { queueAttachmentDownloads } from './download_queue';

/**
 * The files of this many messages, the newest ones, are downloaded automatically. Those of older messages are
 * downloaded on a click.
 */
const FETCHED_MESSAGES = 100;

/** Trusts the sender and downloads the files of this message first, then those of the newest messages. */
export async function trustSender(message: MessageModel, sender: ConversationModel): Promise<void> {
  sender.setIsTrustedForAttachmentDownload(true);
  try {
    await sender.commit();
  } catch (error) {
    // Undo the change, because it could not be saved, for example on a full disk.
    sender.setIsTrustedForAttachmentDownload(false);
    throw error;
  }
  await queueAttachmentDownloads(message, sender);
  const newest = await StoredMessages.getLastMessagesByConversation({
    conversationId: sender.id,
    limit: FETCHED_MESSAGES,
    skipTimerInit: true,
  });
  const others = newest.filter(one => one.id !== message.id && !one.isOutgoing());
  await Promise.all(others.map(one => queueAttachmentDownloads(one, sender)));
}
