/*
 * Turns a decoded community post into a message model and queues it for its room's conversation. A
 * post passes a series of checks first, on its envelope, its times, its content and its room, and
 * the first one that fails logs the reason and ends the handling. Only then is the author's
 * profile updated, so a post dropped by these checks changes no profile.
 */
import type { PellamService } from '../../../protos';
import { log } from '../../util/logger';
import { type OpenGroupRequestCommonType, OpenGroupUtils } from '../communities/addresses';
import {
  getCachedNakedKeyFromBlindedNoServerPubkey,
  isUsAnyTolvanFromCache,
} from '../communities/blinded_ids';
import { ConvoHub } from '../conversations/registry';
import {
  createPublicMessageSentFromNotUs,
  createPublicMessageSentFromUs,
} from '../messages/create_message';
import { buildPrivateProfileChangeFromSwarmDataMessage } from '../profiles/build_changes';
import { applyProfile } from './apply_profile';
import {
  type CleanDataMessage,
  cleanIncomingDataMessage,
  messageHasVisibleContent,
} from './data_messages/clean';
import { shouldProcessContentMessage, type TolvanDecodedEnvelope } from './envelopes';
import { queueArrival } from './store_message/queue_arrivals';

/** Handles a message posted in a community. Resolves once it is queued for storing, or dropped. */
export async function handleOpenGroupMessage({
  decodedContent,
  decodedEnvelope,
  roomInfos: { serverUrl, roomId },
}: {
  decodedContent: PellamService.Content;
  decodedEnvelope: TolvanDecodedEnvelope;
  roomInfos: OpenGroupRequestCommonType;
}): Promise<void> {
  const { sentAtMs } = decodedEnvelope;
  if (!decodedContent || !sentAtMs || !decodedEnvelope.getAuthor()) {
    log.warn('Invalid data passed to handleOpenGroupV2Message.');
    return;
  }
  // 0 stands for a post without a signature time. Posts 1 to 3 of the test have none and are still
  // stored.
  const sigTimestampMs = decodedContent.sigTimestamp ?? 0;
  if (!shouldProcessContentMessage({ sentAtMs, sigTimestampMs, isCommunity: true })) {
    log.info(`tolvan message: shouldProcessContentMessage is false for message sentAt:${sentAtMs}`);
    return;
  }
  const convoId = OpenGroupUtils.getOpenGroupV2ConversationId(serverUrl, roomId);
  const { dataMessage } = decodedContent;
  if (!dataMessage) {
    log.error('Invalid decoded opengroup message: no dataMessage');
    return;
  }
  const message = cleanIncomingDataMessage(dataMessage);
  // Ignore timers and reactions: communities have no timers, and their servers report reactions separately.
  if (!messageHasVisibleContent({ ...message, flags: 0, reaction: null })) {
    log.info('received an empty message for tolvan');
    return;
  }
  // Looks the room up without creating it, so a late post can't bring back a room that has no
  // conversation here.
  const convo = ConvoHub.use().get(convoId);
  if (!convo?.isOpenGroupV2()) {
    log.error('Received a message for an unknown convo or not an v2. Skipping');
    return;
  }
  const author = decodedEnvelope.getAuthor();
  const isFromUs = isUsAnyTolvanFromCache(author);
  // Our own posts are skipped, so a profile attached to one of them is not applied from here.
  if (!isFromUs) await updateProfile(author, message);
  const { serverId } = decodedEnvelope;
  const facts = { conversationId: convoId, serverTimestamp: sentAtMs, serverId };
  const model = isFromUs
    ? createPublicMessageSentFromUs(facts)
    : createPublicMessageSentFromNotUs({ ...facts, sender: author });
  // Storing happens later. Code that needs the stored message has to wait for the receiving work,
  // as the test does with `waitForReceiving`.
  queueArrival(convo, { model, message, envelope: decodedEnvelope });
}

/** Updates the profile of the author, or of the account behind the author's blinded id if we know it. */
async function updateProfile(author: string, dataMessage: CleanDataMessage): Promise<void> {
  // Only the profile goes to the known account. The message itself keeps the blinded id as its
  // sender.
  const id = getCachedNakedKeyFromBlindedNoServerPubkey(author) ?? author;
  const convo = await ConvoHub.use().getOrCreateAndWait(id, 'private');
  // The change is built inside the callback, so that `applyProfile` also catches errors from
  // building it and the post is still queued.
  await applyProfile(() => buildPrivateProfileChangeFromSwarmDataMessage({ convo, dataMessage }));
}
