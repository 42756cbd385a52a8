import type { PellamService } from '../../../../protos';
import { Data } from '../../../data/data';
import { getSodiumRenderer } from '../../../identity';
import { UserUtils } from '../../../identity/user';
import { PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { ed25519Str } from '../../../util/string';
import { findCachedBlindedMatchOrLookupOnAllServers } from '../../communities/blinded_matches';
import { addIncomingApprovalMessage } from '../../conversations/add_message';
import type { ConversationModel } from '../../conversations/conversation';
import { ConvoHub } from '../../conversations/registry';
import { deleteBlindedContact } from '../../conversations/remove/private_chat';
import { commitStoredMessages } from '../../messages/message';
import { buildPrivateProfileChangeFromMsgRequestResponse } from '../../profiles/build_changes';
import { applyProfile } from '../apply_profile';
import type { BaseDecodedEnvelope } from '../envelopes';
import { followUp } from '../follow_up';

const MESSAGES_AT_ONCE = 500;

/**
 * The other side has accepted our request. It may have known us from a community, where it has another
 * id: from now on there is one chat.
 */
export async function handleMessageRequestResponse(
  envelope: BaseDecodedEnvelope,
  messageRequestResponse: PellamService.MessageRequestResponse,
): Promise<void> {
  const { source } = envelope;
  const answeredAt = envelope.getOrderTimeMs();
  if (!messageRequestResponse.isApproved) {
    log.error('handleMessageRequestResponse: Invalid parameters -- dropping message.');
    return;
  }
  const candidates = findCachedBlindedMatchOrLookupOnAllServers(source, await getSodiumRenderer());
  if (!PubKey.is05Pubkey(source)) {
    log.warn('handleMessageRequestResponse: Invalid unblindedConvoId -- dropping message.');
    return;
  }
  const convo = await ConvoHub.use().getOrCreateAndWait(source, 'private');
  // in the chat's queue, since a message that is being stored there may tell of the same acceptance
  const job = () => accept(convo, candidates, answeredAt, messageRequestResponse);
  followUp(convo.queueJob(job));
}

async function accept(
  convo: ConversationModel,
  candidates: ConversationModel[],
  answeredAt: number,
  messageRequestResponse: PellamService.MessageRequestResponse,
): Promise<void> {
  const source = convo.id;
  const hadApprovedMe = convo.didApproveMe();
  const latestActivity = Math.max(0, ...candidates.map(other => other.getActiveAt() ?? 0));
  await convo.setDidApproveMe(true, false);
  convo.setActiveAt(latestActivity || answeredAt);
  await convo.unhideIfNeeded(false);
  if (candidates.length > 0) await convo.setIsApproved(candidates[0].isApproved(), false);
  await convo.commit();

  await applyProfile(() =>
    buildPrivateProfileChangeFromMsgRequestResponse({ convo, messageRequestResponse }),
  );
  if (candidates.length > 0) {
    const ids = candidates.map(({ id }) => ed25519Str(id)).join();
    log.info(
      `We just found out ${ed25519Str(source)} matches some blinded conversations. Merging them together: ${ids}`,
    );
    for (const candidate of candidates) await moveMessages(candidate, convo);
  }
  if (hadApprovedMe) {
    log.info('handleMessageRequestResponse: they had approved us before, nothing more to do');
  } else {
    await addIncomingApprovalMessage(convo, answeredAt, source);
  }
}

/** All of them: whatever stays behind is deleted with the blinded chat. */
async function moveMessages(from: ConversationModel, to: ConversationModel): Promise<void> {
  for (;;) {
    const messages = await Data.getLastMessagesByConversation({
      conversationId: from.id,
      limit: MESSAGES_AT_ONCE,
      skipTimerInit: true,
    });
    if (messages.length === 0) break;
    for (const message of messages) {
      const isOurs = UserUtils.isUsFromCache(message.getSource() ?? to.id);
      message.set({ conversationId: to.id, ...(!isOurs && { source: to.id }) });
    }
    await commitStoredMessages(messages, false);
  }
  await deleteBlindedContact(from.id);
}
