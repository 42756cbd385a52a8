import { getCachedNakedKeyFromBlindedNoServerPubkey } from '../../messaging/communities/blinded_ids';
import { KeyPrefixType, PubKey } from '../../shared/pub_key';
import { useIsMe, useIsPrivate } from '../../store/conversations/hooks';
import { updateUserProfileModal } from '../../store/dialogs/slice';
import { getAppDispatch } from '../../store/hooks';

/** Opens the card of somebody. Behind some blinded ids we can never find the person. */
export function useShowUserDetailsCbFromConversation(
  conversationId: string | undefined,
  allowForNts = false,
): (() => void) | null {
  const dispatch = getAppDispatch();
  const isMe = useIsMe(conversationId);
  const isPrivate = useIsPrivate(conversationId);
  const isHidden = conversationId?.startsWith(KeyPrefixType.blinded25);
  if (!conversationId || !isPrivate || isHidden || (isMe && !allowForNts)) return null;
  return () => {
    const realVessaId = PubKey.isBlinded(conversationId)
      ? (getCachedNakedKeyFromBlindedNoServerPubkey(conversationId) ?? null)
      : null;
    dispatch(updateUserProfileModal({ conversationId, realVessaId }));
  };
}
