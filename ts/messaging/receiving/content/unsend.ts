import type { PellamService } from '../../../../protos';
import { UnsupportedMessageData } from '../../../data/unsupported_message';
import { UserUtils } from '../../../identity/user';
import { log } from '../../../util/logger';
import { longOrNumberToNumber } from '../../../util/long_or_number_to_number';
import { ed25519Str } from '../../../util/string';
import { deleteOrMarkAsDeletedMessages } from '../../messages/delete/delete_or_mark';
import type { MessageModel } from '../../messages/message';
import { StoredMessages } from '../../messages/stored_messages';
import type { UnsendMessage } from '../../sending/content/control_messages';
import { noteEarlyDeletions } from '../early_changes';
import type { BaseDecodedEnvelope } from '../envelopes';
import { runAfterReceiving } from '../receiving_work';

/** The times of our own requests to delete messages that this device has already carried out. */
const carriedOut = new Set<number>();

/**
 * Makes this device ignore its own deletion requests when polling returns them. They name a message only by
 * its time, so they could delete another one from the same millisecond. Don't call this if a copy of the
 * deleted message may still arrive.
 */
export function noteCarriedOut(requests: UnsendMessage[]): void {
  for (const { createAtNetworkTimestamp } of requests) carriedOut.add(createAtNetworkTimestamp);
}

/**
 * Deletes a message for everyone at its author's request. Waits until all received messages are stored, since
 * the one to delete may be among them.
 */
export function handleUnsendMessage(
  envelope: BaseDecodedEnvelope,
  request: PellamService.UnsendRequest,
): void {
  const author = envelope.getAuthor();
  const timestamp = longOrNumberToNumber(request.timestamp ?? 0);
  log.info(`handleUnsendMessage from ${ed25519Str(author)}: of timestamp: ${timestamp}`);
  if (request.author !== author) {
    log.error('handleUnsendMessage: Dropping request as the author and the sender differs.');
  } else if (!timestamp) {
    log.error('handleUnsendMessage: Invalid timestamp -- dropping message');
  } else if (UserUtils.isUsFromCache(author) && carriedOut.has(envelope.sentAtMs)) {
    log.info('handleUnsendMessage: this device has deleted the message already');
  } else {
    runAfterReceiving(() => unsend(author, timestamp));
  }
}

async function unsend(author: string, timestamp: number): Promise<void> {
  try {
    await UnsupportedMessageData.removeUnsupportedMessagesBySenderAndSentTimestamp(
      author,
      timestamp,
    );
  } catch (error) {
    log.warn('handleUnsendMessage: failed to remove retained unsupported messages', error);
  }
  const found = await StoredMessages.getMessagesBySenderAndSentAt([{ source: author, timestamp }]);
  if (!found) noteEarlyDeletions(author, [timestamp], author);
  // If two devices of the author have written in the same millisecond, the request names both messages. Nothing
  // shows which one is meant, so delete both.
  const known = found?.filter(message => message.getMessageHash() && isDeletable(message)) ?? [];
  const conversation = known[0]?.getConversation();
  if (!conversation) {
    log.info('handleUnsendMessage: got a request to delete an unknown messageHash:');
    return;
  }
  await deleteOrMarkAsDeletedMessages({
    conversation,
    messages: known.filter(message => message.getConversationId() === conversation.id),
    deletionType: conversation.isMe() ? 'complete' : 'markDeletedGlobally',
    actionContextIsUI: false,
  });
}

/**
 * Returns true for messages that people write in direct chats. Notices can't be deleted for everyone, and
 * messages in groups and communities are deleted by other requests.
 */
function isDeletable(message: MessageModel): boolean {
  const conversation = message.getConversation();
  const isDirect = conversation?.isPrivate() && !conversation.isPrivateAndBlinded();
  return Boolean(isDirect) && !message.isControlMessage();
}
