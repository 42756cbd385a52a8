import type { ConversationSettingsModalState } from '../../shared/dialogs';
import { PubKey } from '../../shared/pub_key';
import { useIsPrivate, useIsPrivateAndFriend } from '../../store/conversations/hooks';
import { useConversationSettingsModal } from '../../store/dialogs/hooks';
import { updateConversationSettingsModal } from '../../store/dialogs/slice';
import { getAppDispatch } from '../../store/hooks';

type Page = Omit<ConversationSettingsModalState, 'conversationId'>;

/** None for old groups, which are read-only, and for people who are no friends yet. */
export function useShowConversationSettingsFor(conversationId: string | undefined) {
  const dispatch = getAppDispatch();
  const isPrivate = useIsPrivate(conversationId);
  const isFriend = useIsPrivateAndFriend(conversationId);
  const isLegacyGroup = !isPrivate && PubKey.is05Pubkey(conversationId);
  if (!conversationId || isLegacyGroup || (isPrivate && !isFriend)) return null;
  return (page: Page) => dispatch(updateConversationSettingsModal({ conversationId, ...page }));
}

export function useToggleConversationSettingsFor(conversationId: string | undefined) {
  const dispatch = getAppDispatch();
  const show = useShowConversationSettingsFor(conversationId);
  const isOpen = Boolean(useConversationSettingsModal());
  if (!show) return null;
  return () =>
    isOpen
      ? dispatch(updateConversationSettingsModal(null))
      : show({ settingsModalPage: 'default' });
}
