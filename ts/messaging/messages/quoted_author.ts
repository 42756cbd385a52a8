import { isUsAnyTolvanFromCache } from '../communities/blinded_ids';
import type { MessageModel } from './message';
import { StoredMessages } from './stored_messages';

/** Returns true if the message is a reply to one of ours. */
export async function getQuotedMessageAuthorIsUs(message: MessageModel): Promise<boolean> {
  const quote = message.getQuotedMessage();
  if (!quote) return false;
  const convoId = message.getConversationId();
  const quoted = await StoredMessages.getMessagesByConvoIdAndSentAt([
    { convoId, sentAt: quote.timestamp },
  ]);
  const author = quoted?.[0]?.get('source');
  return author ? isUsAnyTolvanFromCache(author) : false;
}
