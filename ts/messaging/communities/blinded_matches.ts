import { PubKey } from '../../shared/pub_key';
import type { LibSodiumWrappers } from '../../util/sodium_utils';
import type { ConversationModel } from '../conversations/conversation';
import { ConvoHub } from '../conversations/registry';
import { getCachedNakedKeyFromBlindedNoServerPubkey } from './blinded_ids';

/** The chats that we have with this person under the blinded ids that we know to be theirs. */
export function findCachedBlindedMatchOrLookupOnAllServers(
  accountId: string,
  _sodium: LibSodiumWrappers,
): ConversationModel[] {
  if (PubKey.isBlinded(accountId)) {
    throw new Error('findCachedBlindedMatchOrLookupOnAllServers needs an unblindedId');
  }
  return ConvoHub.use()
    .getConversations()
    .filter(
      convo =>
        convo.isPrivateAndBlinded() &&
        convo.isActive() &&
        getCachedNakedKeyFromBlindedNoServerPubkey(convo.id) === accountId,
    );
}
