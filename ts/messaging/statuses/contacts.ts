/**
 * The people with whom we share statuses: everybody whom we have accepted and not blocked, even if they have
 * not accepted us.
 */
import { UserUtils } from '../../identity/user';
import { PubKey } from '../../shared/pub_key';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';

export const audience = (): string[] =>
  ConvoHub.use()
    .getConversations()
    .filter(convo => PubKey.is05Pubkey(convo.id) && isContact(convo))
    .map(convo => convo.id);

export function isAcceptedSender(id: string): boolean {
  const convo = ConvoHub.use().get(id);
  return convo !== undefined && isContact(convo);
}

const isContact = (convo: ConversationModel) =>
  convo.isPrivate() &&
  convo.isApproved() &&
  !convo.isBlocked() &&
  !UserUtils.isUsFromCache(convo.id);
