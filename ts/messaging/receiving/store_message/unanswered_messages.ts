/**
 * Sometimes a server or node stores our message, but its confirmation never reaches us. The message then
 * shows as failed, although others can read it. This file marks it as sent once a poll returns it.
 */
import { PellamService } from '../../../../protos';
import { log } from '../../../util/logger';
import { longOrNumberToNumber } from '../../../util/long_or_number_to_number';
import { deleteCopies } from '../../communities/delete_copies';
import { wasDeletedForEveryone, wasPostedAndRemovedHere } from '../../communities/posted_here';
import type { ConversationModel } from '../../conversations/conversation';
import type { MessageModel } from '../../messages/message';
import { StoredMessages } from '../../messages/stored_messages';
import { MessageSentHandler } from '../../sending/save_result';
import { TolvanDecodedEnvelope } from '../envelopes';
import { trackReceiving } from '../receiving_work';
import type { Arrival } from './arrival';

/** How many of our newest messages are compared with a post that a poll has returned. */
const LOOKED_THROUGH = 100;

/**
 * Marks our posts as sent if a poll returns them although the server's confirmation never arrived. Drops
 * posts that were sent and then removed on this device, and deletes them on the server if the user has deleted
 * them for everyone. Returns all other arrivals.
 */
export async function completeUnansweredPosts(
  convo: ConversationModel,
  arrivals: Arrival[],
): Promise<Arrival[]> {
  const isOurs = ({ model, envelope }: Arrival) =>
    model.isOutgoing() && envelope instanceof TolvanDecodedEnvelope;
  if (!arrivals.some(isOurs)) return arrivals;
  const what = { conversationId: convo.id, limit: LOOKED_THROUGH, skipTimerInit: true };
  const newest = await StoredMessages.getLastMessagesByConversation(what);
  const others: Arrival[] = [];
  for (const arrival of arrivals) {
    const { envelope } = arrival;
    const post = isOurs(arrival) && envelope instanceof TolvanDecodedEnvelope && envelope;
    const signedAt = post ? readSignedTime(post.contentDecrypted) : 0;
    const sent = signedAt > 0 && newest.find(message => message.getSignedAt() === signedAt);
    // Check this first, since a message that is being deleted may still be stored here.
    if (post && convo.isOpenGroupV2() && wasDeletedForEveryone(convo.id, signedAt)) {
      log.info('Received a copy of a post that was deleted for everyone. Deleting it, too.');
      trackReceiving(deleteCopies(convo.toOpenGroupV2(), [post.serverId]));
    } else if (post && sent) {
      log.info(`${sent.idForLogging()} was posted although the server's answer got lost`);
      await MessageSentHandler.handlePublicMessageSentSuccess(sent.id, {
        serverId: post.serverId,
        serverTimestamp: post.sentAtMs,
      });
    } else if (signedAt > 0 && (await wasPostedAndRemovedHere(convo, signedAt))) {
      log.info('Received a post that was removed on this device. Dropping it.');
    } else {
      others.push(arrival);
    }
  }
  return others;
}

/**
 * Marks our message to a group or to ourselves as sent, because a poll has returned it although no node had
 * confirmed it. Also stores its hash, without which it can't be deleted for everyone.
 */
export async function completeUnansweredMessage(
  convo: ConversationModel,
  message: MessageModel,
  { envelope }: Arrival,
): Promise<void> {
  const isUnanswered = message.isOutgoing() && !message.getMessageHash();
  if (!isUnanswered || !(convo.isClosedGroupV2() || convo.isMe())) return;
  log.info(`${message.idForLogging()} was stored although the node's answer got lost`);
  await MessageSentHandler.handleSwarmMessageSentSuccess({
    device: convo.id,
    dbMessageIdentifier: message.id,
    plainTextBuffer: null,
    sentAtMs: envelope.sentAtMs,
    storedAtServerMs: envelope.getStoredTimeMs(),
    storedHash: envelope.messageHash,
  });
}

function readSignedTime(content: Uint8Array): number {
  return longOrNumberToNumber(PellamService.Content.decode(content).sigTimestamp ?? 0);
}
