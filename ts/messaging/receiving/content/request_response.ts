/*
 * Drops answers that don't approve or whose sender has no 05 id, then puts the rest of the work on
 * the chat's own job queue. That job ignores an answer from somebody we have neither approved nor
 * written to. Otherwise it records their approval, commits the chat, applies the profile that came
 * with the answer and adds the notice if one is due. The returned promise covers the checks, the
 * chat lookup and the queueing, but not the job, which is handed to `trackReceiving`.
 */
import type { PellamService } from '../../../../protos';
import { Data } from '../../../data/data';
import { PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { addIncomingApprovalMessage } from '../../conversations/add_message';
import type { ConversationModel } from '../../conversations/conversation';
import { ConvoHub } from '../../conversations/registry';
import { buildPrivateProfileChangeFromMsgRequestResponse } from '../../profiles/build_changes';
import { applyProfile } from '../apply_profile';
import type { BaseDecodedEnvelope } from '../envelopes';
import { trackReceiving } from '../receiving_work';
import { hasSentRequest } from '../store_message/acceptance';

/** Handles the message with which somebody accepts our message request. */
export async function handleMessageRequestResponse(
  envelope: BaseDecodedEnvelope,
  messageRequestResponse: PellamService.MessageRequestResponse,
): Promise<void> {
  const { source } = envelope;
  const answeredAt = envelope.getOrderTimeMs();
  // A false or absent flag ends here, before a chat is looked up or created.
  if (!messageRequestResponse.isApproved) {
    log.error('handleMessageRequestResponse: Invalid parameters -- dropping message.');
    return;
  }
  if (!PubKey.is05Pubkey(source)) {
    log.warn('handleMessageRequestResponse: Invalid unblindedConvoId -- dropping message.');
    return;
  }
  const convo = await ConvoHub.use().getOrCreateAndWait(source, 'private');
  // Wait until this chat has stored its earlier messages. One of them may already have added the notice that
  // our request was accepted.
  const job = () => accept(convo, answeredAt, messageRequestResponse);
  trackReceiving(convo.queueJob(job));
}

async function accept(
  convo: ConversationModel,
  answeredAt: number,
  messageRequestResponse: PellamService.MessageRequestResponse,
): Promise<void> {
  // Our request may have arrived although it is marked as failed.
  if (!convo.isApproved() && !(await Data.hasConversationOutgoingMessage(convo.id))) {
    log.info('handleMessageRequestResponse: we have never written to them. Dropping it.');
    return;
  }
  // Taken before the approval is recorded, so that it describes the chat as it was when the answer
  // came.
  const needsNotice = await hasSentRequest(convo);
  await convo.setDidApproveMe(true, false);
  convo.noteActivity(answeredAt);
  await convo.unhideIfNeeded(false);
  // Follows the three changes to the chat, so that one commit covers them all.
  await convo.commit();
  await applyProfile(() =>
    buildPrivateProfileChangeFromMsgRequestResponse({ convo, messageRequestResponse }),
  );
  if (needsNotice) await addIncomingApprovalMessage(convo, answeredAt, convo.id);
}
