/** Decodes a received message, drops what must not be shown, and calls the handler for its kind. */
import { PellamService } from '../../../../protos';
import { UserUtils } from '../../../identity/user';
import { PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { perfEnd, perfStart } from '../../../util/performance';
import { ed25519Str } from '../../../util/string';
import { handleCallMessage } from '../../calls/receive';
import { mergeChatsOf } from '../../communities/blinded_matches';
import { BlockedNumberController } from '../../conversations/blocked_contacts';
import type { ConversationModel } from '../../conversations/conversation';
import { ConvoHub } from '../../conversations/registry';
import { checkForExpireUpdateInContentMessage, type ExpireUpdate } from '../../disappearing/rules';
import { areWeInGroup } from '../../groups/loaded_groups';
import { handleSwarmDataMessage } from '../data_messages/handle_data_message';
import {
  type BaseDecodedEnvelope,
  SwarmDecodedEnvelope,
  shouldProcessContentMessage,
} from '../envelopes';
import { canStore } from '../store_message/can_store';
import { noteUnstored } from '../store_message/unstored';
import { isUnknownTypeContent } from '../unsupported/detect';
import { UnsupportedMessages } from '../unsupported/retain';
import { keepWhileBlocked } from './blocked_messages';
import { handleDataExtractionNotification } from './data_extraction';
import {
  dropIncomingGroupMessage,
  shouldDropBlockedUserMessage,
  shouldDropIncomingPrivateMessage,
  wasWrittenBeforeBlock,
} from './drop_rules';
import { handleReceiptMessage, handleTypingMessage } from './receipts_and_typing';
import { handleMessageRequestResponse } from './request_response';
import { handleUnsendMessage } from './unsend';

/**
 * Decodes and handles a decrypted message. Never rejects: a message that cannot be handled is dropped, or
 * marked as unstored if it has to be fetched again.
 */
export async function innerHandleSwarmContentMessage({
  decodedEnvelope,
}: {
  decodedEnvelope: BaseDecodedEnvelope;
}): Promise<void> {
  try {
    log.info('innerHandleSwarmContentMessage');
    const content = PellamService.Content.decode(decodedEnvelope.contentDecrypted);
    const { source, senderIdentity } = decodedEnvelope;
    // People who write to us from their account reveal it, so merge our chats with them. Do this for dropped
    // messages, too: if this device was off, the user may have deleted the merged chat since.
    if (!senderIdentity) {
      await mergeChatsOf(source, decodedEnvelope.getStoredTimeMs()).catch(error => {
        log.warn('merging the chats with one person failed, and is tried again later:', error);
      });
    }
    if (await shouldDrop(decodedEnvelope, content)) return;
    if (
      decodedEnvelope instanceof SwarmDecodedEnvelope &&
      isUnknownTypeContent(content, decodedEnvelope.contentDecrypted)
    ) {
      await keepForLaterVersion(decodedEnvelope, content);
      return;
    }
    const sender = await ConvoHub.use().getOrCreateAndWait(decodedEnvelope.getAuthor(), 'private');
    const convo = await findConversation(decodedEnvelope, content, sender);
    if (!convo) {
      log.info('innerHandleSwarmContentMessage: dropping a message of a group that we have left');
      return;
    }
    const expireUpdate = checkForExpireUpdateInContentMessage(
      content,
      convo,
      decodedEnvelope.messageExpirationFromRetrieve,
    );
    await dispatch(decodedEnvelope, content, sender, expireUpdate);
  } catch (error) {
    log.warn('innerHandleSwarmContentMessage: dropping a message:', (error as Error)?.message);
    // Don't fetch a message from a swarm again if the message itself is the cause. Anybody could send us many
    // of these, and so delay all others.
    const isFromSwarm = decodedEnvelope instanceof SwarmDecodedEnvelope;
    if (!isFromSwarm || !(await canStore())) noteUnstored(decodedEnvelope);
  }
}

async function keepForLaterVersion(
  envelope: SwarmDecodedEnvelope,
  content: PellamService.Content,
): Promise<void> {
  try {
    await UnsupportedMessages.handleUnknownTypeMessage(envelope, content);
  } catch (error) {
    log.warn('UnsupportedMessages: failed to retain a message:', (error as Error)?.message);
    noteUnstored(envelope);
  }
}

async function shouldDrop(
  envelope: BaseDecodedEnvelope,
  content: PellamService.Content,
): Promise<boolean> {
  const { sentAtMs, source, senderIdentity } = envelope;
  const isTimeRight = shouldProcessContentMessage({
    sentAtMs,
    sigTimestampMs: content.sigTimestamp ?? 0,
    isCommunity: !envelope.messageHash,
  });
  if (!isTimeRight) {
    log.info(
      `innerHandleSwarmContentMessage: dropping invalid content message sentAtMs: ${sentAtMs}`,
    );
    return true;
  }
  const author = envelope.getAuthor();
  if (BlockedNumberController.isBlocked(author)) {
    const isLate = await wasWrittenBeforeBlock(envelope, content);
    if (!isLate && shouldDropBlockedUserMessage(content, source)) {
      log.info(`Dropping blocked user message ${ed25519Str(author)}`);
      keepWhileBlocked(envelope);
      return true;
    }
    log.info(
      `Allowing earlier or control/update message only from blocked user ${ed25519Str(author)} in group: ${ed25519Str(source)}`,
    );
  }
  if (await dropIncomingGroupMessage(envelope, content)) return true;
  return !senderIdentity && shouldDropIncomingPrivateMessage(envelope, content);
}

/**
 * Returns the conversation whose setting for disappearing messages applies to the message. Returns undefined
 * if we have left the group while its messages were being handled. The group would appear again otherwise.
 */
async function findConversation(
  { source, senderIdentity }: BaseDecodedEnvelope,
  content: PellamService.Content,
  sender: ConversationModel,
): Promise<ConversationModel | undefined> {
  if (PubKey.is03Pubkey(source) && !areWeInGroup(source)) return undefined;
  if (senderIdentity) {
    const type = PubKey.is03Pubkey(source) ? 'groupv2' : 'group';
    return ConvoHub.use().getOrCreateAndWait(source, type);
  }
  // Use `syncTarget` only if another device of ours has sent the message. Otherwise strangers could create
  // chats here.
  const syncTarget = UserUtils.isUsFromCache(source) && content.dataMessage?.syncTarget;
  return syncTarget ? ConvoHub.use().getOrCreateAndWait(syncTarget, 'private') : sender;
}

/**
 * Calls the handler for this kind of content. If a message contains several kinds, handles only the first one
 * in this order. Ignores calls that come through a group: its members may not know each other.
 */
async function dispatch(
  envelope: BaseDecodedEnvelope,
  content: PellamService.Content,
  sender: ConversationModel,
  expireUpdate: ExpireUpdate,
): Promise<void> {
  const { id } = envelope;
  if (content.dataMessage) {
    await handleSwarmDataMessage({
      decodedEnvelope: envelope,
      rawDataMessage: content.dataMessage,
      senderConversationModel: sender,
      expireUpdate,
    });
  } else if (content.receiptMessage) {
    const receipt = content.receiptMessage;
    await measure('handleReceiptMessage', id, () => handleReceiptMessage(envelope, receipt));
  } else if (content.typingMessage) {
    const typing = content.typingMessage;
    await measure('handleTypingMessage', id, () => handleTypingMessage(envelope, typing));
  } else if (content.dataExtractionNotification) {
    const { dataExtractionNotification } = content;
    await measure('handleDataExtractionNotification', id, () =>
      handleDataExtractionNotification({
        decodedEnvelope: envelope,
        dataExtractionNotification,
        expireUpdate,
      }),
    );
  } else if (content.unsendRequest) {
    await handleUnsendMessage(envelope, content.unsendRequest);
  } else if (content.callMessage && !envelope.senderIdentity) {
    const { messageHash } = envelope;
    await handleCallMessage(envelope, content.callMessage, {
      expireDetails: expireUpdate,
      messageHash,
    });
  } else if (content.messageRequestResponse) {
    await handleMessageRequestResponse(envelope, content.messageRequestResponse);
  } else {
    log.warn('Incoming message not supported. Dropping it.');
  }
}

async function measure(name: string, id: string, work: () => unknown): Promise<void> {
  perfStart(`${name}-${id}`);
  await work();
  perfEnd(`${name}-${id}`, name);
}
