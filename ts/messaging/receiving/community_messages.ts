/** A message that somebody has posted in a community. */
import type { PellamService } from '../../../protos';
import { Data } from '../../data/data';
import { log } from '../../util/logger';
import { type OpenGroupRequestCommonType, OpenGroupUtils } from '../communities/addresses';
import {
  getCachedNakedKeyFromBlindedNoServerPubkey,
  isUsAnyTolvanFromCache,
} from '../communities/blinded_ids';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import {
  createPublicMessageSentFromNotUs,
  createPublicMessageSentFromUs,
} from '../messages/create_message';
import { buildPrivateProfileChangeFromSwarmDataMessage } from '../profiles/build_changes';
import { applyProfile } from './apply_profile';
import { cleanIncomingDataMessage, messageHasVisibleContent } from './data_messages/clean';
import { shouldProcessContentMessage, type TolvanDecodedEnvelope } from './envelopes';
import { handleMessageJob } from './store_message/handle_message_job';
import { queueStoring } from './store_message/queue_storing';

/** Ends when the message waits in the community's queue, or is dropped. */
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
  if (!messageHasVisibleContent(dataMessage)) {
    log.info('received an empty message for tolvan');
    return;
  }
  const convo = ConvoHub.use().get(convoId);
  if (!convo?.isOpenGroupV2()) {
    log.error('Received a message for an unknown convo or not an v2. Skipping');
    return;
  }
  queueStoring(convo, () => receive(convo, dataMessage, decodedEnvelope));
}

async function receive(
  convo: ConversationModel,
  dataMessage: PellamService.DataMessage,
  envelope: TolvanDecodedEnvelope,
): Promise<void> {
  const { sentAtMs: serverTimestamp, serverId } = envelope;
  // our own post, which the poll has brought before the answer to it
  if (await Data.getMessageByServerId(convo.id, serverId, true)) return;
  const author = envelope.getAuthor();
  const isFromUs = isUsAnyTolvanFromCache(author);
  const facts = { conversationId: convo.id, serverTimestamp, serverId };
  const model = isFromUs
    ? createPublicMessageSentFromUs(facts)
    : createPublicMessageSentFromNotUs({ ...facts, sender: author });
  const message = cleanIncomingDataMessage(dataMessage);
  const sender = await ConvoHub.use().getOrCreateAndWait(
    getCachedNakedKeyFromBlindedNoServerPubkey(author) ?? author,
    'private',
  );
  if (!isFromUs) {
    await applyProfile(
      buildPrivateProfileChangeFromSwarmDataMessage({ convo: sender, dataMessage: message }),
    );
  }
  await handleMessageJob(model, convo, message, envelope);
}
