/*
 * Tells the sender of an attachment that we saved it, provided the chat is a private one with an
 * approved contact. The checks come first, then a control message is built and handed to the queue
 * for a single non-durable send. Failures are logged and not thrown, so the caller can't tell
 * whether the notification went out.
 */
import { UserUtils } from '../../../identity/user';
import { SnodeNamespaces } from '../../../network/storage/namespaces';
import { NetworkTime } from '../../../network/storage/network_time';
import { PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { uuidV4 } from '../../../util/uuid';
import type { ConversationModel } from '../../conversations/conversation';
import { ConvoHub } from '../../conversations/registry';
import { forcedDeleteAfterReadMsgSetting } from '../../disappearing/rules';
import { DataExtractionNotificationMessage } from '../content/control_messages';
import { MessageQueue } from '../queue/message_queue';

/** Notifies a contact that we have saved a file which they sent at `referencedAttachmentTimestamp`. */
export async function sendDataExtractionNotification(
  conversationId: string,
  attachmentSender: string,
  referencedAttachmentTimestamp: number,
): Promise<void> {
  // The conversation may no longer exist, which is treated like one that needs no notification.
  const convo = ConvoHub.use().get(conversationId);
  if (!convo || !concerns(convo, attachmentSender)) {
    log.warn('Not sending saving attachment notification for', attachmentSender);
    return;
  }
  try {
    // No row in our timeline belongs to this message, so it gets a fresh id.
    const message = new DataExtractionNotificationMessage({
      ...forcedDeleteAfterReadMsgSetting(convo),
      dbMessageIdentifier: uuidV4(),
      createAtNetworkTimestamp: NetworkTime.now(),
      referencedAttachmentTimestamp,
    });
    log.info(
      `Sending DataExtractionNotification to ${convo.idForLogging()} about attachment: ${referencedAttachmentTimestamp}`,
    );
    await MessageQueue.use().sendTo1o1NonDurably({
      pubkey: PubKey.cast(conversationId),
      message,
      namespace: SnodeNamespaces.Default,
    });
  } catch (error) {
    log.warn('failed to send data extraction notification', error);
  }
}

/**
 * Saving our own attachment notifies nobody, even in a chat with an approved contact. Groups, our
 * own chat and blocked contacts are excluded too.
 */
function concerns(convo: ConversationModel, attachmentSender: string): boolean {
  return (
    convo.isPrivate() &&
    !convo.isMe() &&
    convo.isApproved() &&
    !convo.isBlocked() &&
    !UserUtils.isUsFromCache(attachmentSender)
  );
}
