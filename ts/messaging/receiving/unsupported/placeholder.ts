/** If this version can't read a message, the chat shows a notice in its place. */
import type { PellamService } from '../../../../protos';
import { UnsupportedMessageData } from '../../../data/unsupported_message';
import { log } from '../../../util/logger';
import { ed25519Str } from '../../../util/string';
import type { ConversationModel } from '../../conversations/conversation';
import { updateLastMessage } from '../../conversations/last_message';
import { notify } from '../../conversations/notify';
import { ConvoHub } from '../../conversations/registry';
import { getMessageReadyToDisappear } from '../../disappearing/ready_to_disappear';
import { checkForExpireUpdateInContentMessage } from '../../disappearing/rules';
import {
  createSwarmMessageSentFromNotUs,
  createSwarmMessageSentFromUs,
} from '../../messages/create_message';
import type { SwarmDecodedEnvelope } from '../envelopes';

/**
 * Returns the conversation in which to show the notice. Returns undefined if the conversation is not in the
 * list of chats, since the notice would make it appear there.
 */
export function conversationForPlaceholder(threadId: string | null): ConversationModel | undefined {
  const convo = threadId ? ConvoHub.use().get(threadId) : undefined;
  return convo?.isActive() && !convo.isHidden() ? convo : undefined;
}

/**
 * Adds the notice in place of a message that this version can't read. Call it in a job of the conversation's
 * queue.
 */
export async function addPlaceholder(
  convo: ConversationModel,
  {
    envelope,
    content,
    isOutgoing,
    ownExpiry,
  }: {
    envelope: SwarmDecodedEnvelope;
    content: PellamService.Content;
    isOutgoing: boolean;
    /**
     * When to delete the unreadable message if no notice is added. Otherwise it is deleted with the notice.
     */
    ownExpiry: number | null;
  },
): Promise<void> {
  const { messageHash, sentAtMs: sentAt, messageExpirationFromRetrieve } = envelope;
  if (conversationForPlaceholder(convo.id) !== convo) {
    log.info(
      `UnsupportedMessages: ${messageHash} not placed, convo ${ed25519Str(convo.id)} is no longer visible`,
    );
    await UnsupportedMessageData.setUnsupportedMessageExpiry(messageHash, ownExpiry);
    return;
  }
  const orderTime = envelope.getOrderTimeMs();
  const facts = { conversationId: convo.id, messageHash, sentAt, orderTime };
  const message = isOutgoing
    ? createSwarmMessageSentFromUs(facts)
    : createSwarmMessageSentFromNotUs({ ...facts, sender: envelope.getAuthor() });
  message.set({ unsupportedMessage: true });
  getMessageReadyToDisappear(
    convo,
    message,
    0,
    checkForExpireUpdateInContentMessage(content, convo, messageExpirationFromRetrieve),
  );
  await message.commit();
  await UnsupportedMessageData.setUnsupportedMessagePlaceholder(messageHash, message.id);
  convo.noteActivity(orderTime);
  updateLastMessage(convo);
  await convo.commit();
  if (message.isUnread()) await notify(convo, message);
}
