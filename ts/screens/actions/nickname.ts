import { useIsMe, useIsPrivateAndFriend } from '../../store/conversations/hooks';
import { changeNickNameModal } from '../../store/dialogs/slice';
import { useAppDispatch } from '../../store/hooks';

/**
 * Returns a function that opens the dialog for a contact's nickname. Returns null for ourselves, groups, and
 * people who aren't contacts yet: they can't have a nickname.
 */
export function useChangeNickname(conversationId: string | undefined): (() => void) | null {
  const dispatch = useAppDispatch();
  const isMe = useIsMe(conversationId);
  const isFriend = useIsPrivateAndFriend(conversationId);
  if (!conversationId || isMe || !isFriend) return null;
  return () => dispatch(changeNickNameModal({ conversationId }));
}
