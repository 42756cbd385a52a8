/** The copy of a sent message for our other devices. Groups and communities need none: they read there. */
import { PellamService } from '../../../protos';
import { UserUtils } from '../../identity/user';
import { SnodeNamespaces } from '../../network/storage/namespaces';
import { NetworkTime } from '../../network/storage/network_time';
import { buildSyncMessage } from '../config_sync/sync_copies';
import { checkForExpireUpdateInContentMessage } from '../disappearing/rules';
import { ContentMessageNoProfile } from '../sending/content/content_message';
import { toRawMessage } from '../sending/content/raw_message';
import { MessageSender } from '../sending/message_sender';
import type { MessageModel } from './message';

const { EXPIRATION_TIMER_UPDATE } = PellamService.DataMessage.Flags;

/** Once at most. Sent now, or it throws: whoever asks decides what a failure means. */
export async function sendSyncMessage(
  message: MessageModel,
  content: PellamService.Content,
  sentTimestamp: number,
): Promise<void> {
  // Either mark is enough to stop. Both are read from the message itself, so a repeated call for a
  // message that is already marked sends nothing.
  if (message.get('synced') || message.get('sentSync')) return;
  const { dataMessage } = content;
  if (dataMessage && isWorthACopy(dataMessage)) {
    const conversation = message.getConversation();
    if (!conversation) throw new Error('Cannot trigger syncMessage with unknown convo.');
    // The copy is addressed to us, not to the chat, so the id of the conversation has to be passed
    // along with the content.
    const copy = buildSyncMessage(
      message.id,
      dataMessage,
      conversation.id,
      sentTimestamp,
      checkForExpireUpdateInContentMessage(content, conversation, null),
    );
    const us = UserUtils.getOurPubKeyFromCache();
    await MessageSender.sendSingleMessage({
      message: toRawMessage(us, copy, SnodeNamespaces.Default),
      isSyncMessage: true,
    });
  }
  // Also reached when there was nothing worth copying, so that such a message counts as done. If
  // sending throws, this line is skipped, and a later call can try again.
  message.set({ sentSync: true });
  await message.commit();
}

/** For our notes to ourselves: there is nobody else to send them to. */
export async function sendSyncMessageOnly(
  message: MessageModel,
  contentMessage: ContentMessageNoProfile | PellamService.Content,
): Promise<void> {
  const now = NetworkTime.now();
  // Saved before the copy is sent, so the note counts as sent even if `sendSyncMessage` throws.
  // The time was taken before this, so saving doesn't delay the timestamp of the copy.
  message.set({ sent_to: [UserUtils.getOurPubKeyStrFromCache()], sent: true });
  await message.commit();
  const content =
    contentMessage instanceof ContentMessageNoProfile
      ? contentMessage.contentProto()
      : contentMessage;
  await sendSyncMessage(message, content, now);
}

/**
 * One of these is enough. A change of the timer may have neither text nor files, so it is
 * recognised by its flags, which must equal this one exactly.
 */
function isWorthACopy(data: PellamService.DataMessage): boolean {
  return Boolean(
    data.body ||
      data.attachments.length ||
      data.flags === EXPIRATION_TIMER_UPDATE ||
      data.communityInvitation?.url ||
      data.reaction,
  );
}
