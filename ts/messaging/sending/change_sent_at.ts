import { isUsAnyTolvanFromCache } from '../communities/blinded_ids';
import type { MessageModel } from '../messages/message';
import { pushQuotedMessageToStoreIfNeeded } from '../messages/push_quoted_message';

/** The new times of our messages, by their old ones. */
const newTimes = new Map<number, number>();

/**
 * Changes when our message was sent. If the message is the latest activity of its chat, the chat gets the
 * same time. Otherwise a message that was written with a wrong clock would leave its chat at the wrong place
 * in the list. The caller must save the message. The chat is saved with its new preview.
 */
export function changeSentAt(message: MessageModel, sentAt: number): void {
  const old = message.getSentAt();
  const convo = message.getConversation();
  if (convo && convo.getActiveAt() === old) convo.setActiveAt(sentAt);
  message.set({ sent_at: sentAt });
  if (!old || old === sentAt) return;
  newTimes.set(old, sentAt);
  newTimes.delete(sentAt);
}

/**
 * Corrects the quote of a reply to a message of ours that was not sent yet. That message has got a new time
 * since, by which others find it. The caller must save the reply.
 */
export async function correctQuote(reply: MessageModel): Promise<void> {
  const { author, timestamp = 0 } = reply.getQuotedMessage() ?? {};
  if (!author || !isUsAnyTolvanFromCache(author)) return;
  let id = timestamp;
  while (newTimes.has(id)) id = newTimes.get(id) ?? id;
  if (id === timestamp) return;
  reply.setQuote({ author, timestamp: id });
  await pushQuotedMessageToStoreIfNeeded({ id, author });
}
