/** Finds the conversation of a data message and queues the message for storing there. */
import isEmpty from 'lodash/isEmpty.js';
import type { PellamService } from '../../../../protos';
import { UserUtils } from '../../../identity/user';
import { PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { ed25519Str } from '../../../util/string';
import type { ConversationModel } from '../../conversations/conversation';
import { ConvoHub } from '../../conversations/registry';
import { getMessageReadyToDisappear } from '../../disappearing/ready_to_disappear';
import type { ExpireUpdate } from '../../disappearing/rules';
import { GroupV2Receiver } from '../../groups/receive/control_messages/group_receiver';
import {
  createSwarmMessageSentFromNotUs,
  createSwarmMessageSentFromUs,
} from '../../messages/create_message';
import type { MessageModel } from '../../messages/message';
import { buildPrivateProfileChangeFromSwarmDataMessage } from '../../profiles/build_changes';
import { isStatusBody } from '../../statuses/bodies';
import { onStatusMessage } from '../../statuses/receive';
import { applyProfile } from '../apply_profile';
import { wasDeletedEarly } from '../early_changes';
import { type BaseDecodedEnvelope, getEnvelopeId } from '../envelopes';
import { queueArrival } from '../store_message/queue_arrivals';
import { cleanIncomingDataMessage, messageHasVisibleContent } from './clean';

/** Handles a data message from a swarm. Resolves once the message is queued, which is before it is stored. */
export async function handleSwarmDataMessage({
  decodedEnvelope,
  rawDataMessage,
  senderConversationModel,
  expireUpdate,
}: {
  decodedEnvelope: BaseDecodedEnvelope;
  rawDataMessage: PellamService.DataMessage;
  /** The direct chat with the author. */
  senderConversationModel: ConversationModel;
  expireUpdate: ExpireUpdate | null;
}): Promise<void> {
  // In a group, `source` is the group's id and `senderIdentity` the member who wrote. In a direct
  // chat, `source` is the writer and `senderIdentity` is empty.
  const { source, senderIdentity, sentAtMs: sentAt, messageHash } = decodedEnvelope;
  const orderTime = decodedEnvelope.getOrderTimeMs();
  // This throws for unknown flags or too many attachments. It runs before anything is applied, so
  // neither the profile nor the group update of such a message takes effect.
  const message = cleanIncomingDataMessage(rawDataMessage);
  const author = decodedEnvelope.getAuthor();
  const isFromUs = UserUtils.isUsFromCache(author);
  if (!isFromUs) {
    // Messages without visible content may still contain a profile, such as the answer to a group's invitation.
    await applyProfile(() =>
      buildPrivateProfileChangeFromSwarmDataMessage({
        convo: senderConversationModel,
        dataMessage: message,
      }),
    );
  }
  // Group updates end here and are not queued for storing, so none of the checks below apply to
  // them.
  if (message.groupUpdateMessage) {
    await GroupV2Receiver.handleGroupUpdateMessage({
      signatureTimestamp: sentAt,
      orderTime,
      updateMessage: message.groupUpdateMessage,
      ...{ source, senderIdentity, expireUpdate, messageHash },
    });
    return;
  }
  const { syncTarget } = message;
  // `syncTarget` decides which chat the message goes to. Accepting it from others would let them
  // place their messages in a chat of their choice.
  if (syncTarget && !isFromUs) {
    log.warn('Got a sync message from someone else than me. Dropping it.');
    return;
  }
  // When another device of ours wrote the message, `source` is our own id, and `syncTarget` names
  // the chat it was sent to. Otherwise `source` is already the right chat.
  const target = syncTarget || source;
  if (target.startsWith(PubKey.PREFIX_GROUP_LEXWARD)) {
    log.warn(
      'got a message starting with lexward prefix. can only be legacy group message. dropping.',
    );
    return;
  }
  // Statuses are recognised only outside groups, and leave before a chat is looked up. Copies with
  // a `syncTarget` are dropped without being handled.
  if (!senderIdentity && isStatusBody(message.body)) {
    if (!syncTarget) await onStatusMessage(author, sentAt, message.body);
    return;
  }
  log.info(`Handle dataMessage about convo ${ed25519Str(target)} from user: ${ed25519Str(author)}`);
  const convo = await ConvoHub.use().getOrCreateAndWait(target, findType(decodedEnvelope));
  // This looks at the cleaned message. One whose only content was a preview for a link that isn't
  // in its text has lost that preview by now, so it counts as empty.
  if (!messageHasVisibleContent(message)) {
    log.warn(`Message ${getEnvelopeId(decodedEnvelope)} ignored; it was empty`);
    return;
  }
  // Has to come before queueing, because a deletion that arrived first found no stored message to
  // delete and left only a note.
  if (wasDeletedEarly(decodedEnvelope)) {
    log.info(`Message ${getEnvelopeId(decodedEnvelope)} ignored; its deletion has arrived before`);
    return;
  }
  const storedAt = decodedEnvelope.getStoredTimeMs();
  const facts = { conversationId: target, messageHash, sentAt, orderTime, storedAt };
  // The sender is the id of the author's direct chat, even when `conversationId` is a group.
  const model = isFromUs
    ? createSwarmMessageSentFromUs(facts)
    : createSwarmMessageSentFromNotUs({ ...facts, sender: senderConversationModel.id });
  // True for null as well as for an object without fields, so in both cases the model is queued
  // without this step.
  if (!isEmpty(expireUpdate)) {
    getMessageReadyToDisappear(convo, model, message.flags, expireUpdate);
  }
  queueArrival(convo, { model, message, envelope: decodedEnvelope });
}

/**
 * Stores a direct message that another device of ours has sent to a member of a community. The server returns
 * such messages as our outbox.
 */
export function handleOutboxMessageModel(
  model: MessageModel,
  rawDataMessage: PellamService.DataMessage,
  convo: ConversationModel,
  envelope: BaseDecodedEnvelope,
): void {
  // If cleaning throws, nothing is queued. The caller has already chosen the model and the chat,
  // so no target is worked out here.
  queueArrival(convo, { model, message: cleanIncomingDataMessage(rawDataMessage), envelope });
}

/**
 * Judges by the envelope, not by the target. A synced copy of a direct message has no
 * `senderIdentity`, so its target is opened as a private chat.
 */
function findType({ source, senderIdentity }: BaseDecodedEnvelope) {
  if (!senderIdentity) return 'private';
  return PubKey.is03Pubkey(source) ? 'groupv2' : 'group';
}
