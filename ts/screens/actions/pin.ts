/*
 * Decides whether a conversation may be pinned or unpinned, and supplies the callback that does
 * it. One hook combines the store's flags into a yes or no, and the handler hook turns that into a
 * function or null. The conversation itself is looked up only when the function runs.
 */
import { ConvoHub } from '../../messaging/conversations/registry';
import { useIsKickedFromGroup, useIsLegacyGroup } from '../../store/conversations/group_hooks';
import {
  useIsIncomingRequest,
  useIsPinned,
  useIsPrivate,
  useIsPrivateAndFriend,
} from '../../store/conversations/hooks';
import { runAction } from './run_action';

/** Returns true if the user can pin or unpin the conversation. A legacy group can only be unpinned. */
function useShowPinUnpin(conversationId: string | undefined): boolean {
  const isPinned = useIsPinned(conversationId);
  const isLegacyGroup = useIsLegacyGroup(conversationId);
  const isKicked = useIsKickedFromGroup(conversationId);
  const isPrivate = useIsPrivate(conversationId);
  const isFriend = useIsPrivateAndFriend(conversationId);
  const isRequest = useIsIncomingRequest(conversationId);
  if (!conversationId || (isLegacyGroup && !isPinned)) return false;
  // A group passes the last test because it isn't private; a private chat needs a friend.
  return !isKicked && !isRequest && (!isPrivate || isFriend);
}

export function useTogglePinConversationHandler(
  conversationId: string | undefined,
): (() => void) | null {
  const isShown = useShowPinUnpin(conversationId);
  if (!conversationId || !isShown) return null;
  return () => void runAction(() => ConvoHub.use().get(conversationId)?.togglePinned());
}
