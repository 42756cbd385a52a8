import type { PellamService } from '../../../../protos';
import { UnsupportedMessageData } from '../../../data/unsupported_message';
import { log } from '../../../util/logger';
import { longOrNumberToNumber } from '../../../util/long_or_number_to_number';
import { ed25519Str } from '../../../util/string';
import { deleteOrMarkAsDeletedMessages } from '../../messages/delete/delete_or_mark';
import { StoredMessages } from '../../messages/stored_messages';
import type { BaseDecodedEnvelope } from '../envelopes';
import { runAfterReceiving } from '../receiving_work';

/**
 * Deletes a message for everyone at its author's request. Waits for messages that are still being stored,
 * since it may be one of them.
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
  const known = found?.filter(message => message.getMessageHash()) ?? [];
  const conversation = known[0]?.getConversation();
  if (!conversation) {
    log.info('handleUnsendMessage: got a request to delete an unknown messageHash:');
    return;
  }
  if (!conversation.isPrivate() || conversation.isPrivateAndBlinded()) return;
  await deleteOrMarkAsDeletedMessages({
    conversation,
    messages: known.filter(message => message.getConversationId() === conversation.id),
    deletionType: conversation.isMe() ? 'complete' : 'markDeletedGlobally',
    actionContextIsUI: false,
  });
}
