import { ConvoHub } from '../../messaging/conversations/registry';
import { useIsKickedFromGroup, useIsLegacyGroup } from '../../store/conversations/group_hooks';
import { useIsPinned, useIsPrivate, useIsPrivateAndFriend } from '../../store/conversations/hooks';
import { useIsMessageRequestOverlayShown } from '../../store/section/selectors';

/** An old group can only lose its pin. */
export function useShowPinUnpin(conversationId: string | undefined): boolean {
  const isPinned = useIsPinned(conversationId);
  const isLegacyGroup = useIsLegacyGroup(conversationId);
  const isKicked = useIsKickedFromGroup(conversationId);
  const isPrivate = useIsPrivate(conversationId);
  const isFriend = useIsPrivateAndFriend(conversationId);
  const areRequestsShown = useIsMessageRequestOverlayShown();
  if (!conversationId || (isLegacyGroup && !isPinned)) return false;
  return !isKicked && !areRequestsShown && (!isPrivate || isFriend);
}

export function useTogglePinConversationHandler(
  conversationId: string | undefined,
): (() => void) | null {
  const isShown = useShowPinUnpin(conversationId);
  if (!conversationId || !isShown) return null;
  return () => void ConvoHub.use().get(conversationId)?.togglePinned();
}
