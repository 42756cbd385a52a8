import { useIsMe, useIsPrivateAndFriend } from '../../store/conversations/hooks';
import { changeNickNameModal } from '../../store/dialogs/slice';
import { useAppDispatch } from '../../store/hooks';

/** None for whoever can have no nickname: ourselves, groups, and people who are no friends yet. */
export function useChangeNickname(conversationId: string | undefined): (() => void) | null {
  const dispatch = useAppDispatch();
  const isMe = useIsMe(conversationId);
  const isFriend = useIsPrivateAndFriend(conversationId);
  if (!conversationId || isMe || !isFriend) return null;
  return () => dispatch(changeNickNameModal({ conversationId }));
}
