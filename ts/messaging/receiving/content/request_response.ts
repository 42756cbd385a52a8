import type { PellamService } from '../../../../protos';
import { getSodiumRenderer } from '../../../identity';
import { PubKey } from '../../../shared/pub_key';
import { log } from '../../../util/logger';
import { addCachedBlindedKey } from '../../communities/blinded_ids';
import {
  findCachedBlindedMatchOrLookupOnAllServers,
  findServerOfBlindedId,
} from '../../communities/blinded_matches';
import { addIncomingApprovalMessage } from '../../conversations/add_message';
import type { ConversationModel } from '../../conversations/conversation';
import { mergeChat } from '../../conversations/merge_chats';
import { ConvoHub } from '../../conversations/registry';
import { buildPrivateProfileChangeFromMsgRequestResponse } from '../../profiles/build_changes';
import { applyProfile } from '../apply_profile';
import type { BaseDecodedEnvelope } from '../envelopes';
import { trackReceiving } from '../receiving_work';

/**
 * Handles the message with which somebody accepts our message request. If we also have a chat with their
 * blinded id from a community, merges the two chats.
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
  // Wait until this chat has stored its earlier messages. One of them may already have added the notice that
  // our request was accepted.
  const job = () => accept(convo, candidates, answeredAt, messageRequestResponse);
  trackReceiving(convo.queueJob(job));
}

async function accept(
  convo: ConversationModel,
  candidates: ConversationModel[],
  answeredAt: number,
  messageRequestResponse: PellamService.MessageRequestResponse,
): Promise<void> {
  const hadApprovedMe = convo.didApproveMe();
  await convo.setDidApproveMe(true, false);
  if (candidates.length === 0) convo.noteActivity(answeredAt);
  await convo.unhideIfNeeded(false);
  await convo.commit();

  await applyProfile(() =>
    buildPrivateProfileChangeFromMsgRequestResponse({ convo, messageRequestResponse }),
  );
  for (const candidate of candidates) await takeOver(candidate, convo);
  if (hadApprovedMe) {
    log.info('handleMessageRequestResponse: they had approved us before, nothing more to do');
  } else {
    await addIncomingApprovalMessage(convo, answeredAt, convo.id);
  }
}

async function takeOver(member: ConversationModel, account: ConversationModel): Promise<void> {
  const ids = { blindedId: member.id, realVessaId: account.id };
  const sodium = await getSodiumRenderer();
  const serverPublicKey = findServerOfBlindedId(account.id, member.id, sodium);
  if (serverPublicKey) await addCachedBlindedKey({ ...ids, serverPublicKey });
  await mergeChat(member, account);
}
