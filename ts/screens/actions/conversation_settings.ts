import type { ConversationSettingsModalState } from '../../shared/dialogs';
import {
  useIsGroupV2,
  useIsKickedFromGroup,
  useIsLegacyGroup,
  useWeAreAdmin,
} from '../../store/conversations/group_hooks';
import { useIsPrivate, useIsPrivateAndFriend, useIsPublic } from '../../store/conversations/hooks';
import { openRightPanel } from '../../store/conversations/slice';
import { useConversationSettingsModal } from '../../store/dialogs/hooks';
import { updateConversationSettingsModal } from '../../store/dialogs/slice';
import { dispatch } from '../../store/page_store';
import { sectionActions } from '../../store/section/slice';
import { useGroupCommonNoShow } from './group_details';
import { useShowNotificationFor } from './notifications';

type Page = Omit<ConversationSettingsModalState, 'conversationId'>;

/**
 * Returns a function that opens the settings of a conversation. Returns null for legacy groups, which are
 * read-only, and for people who aren't contacts yet.
 */
export function useShowConversationSettingsFor(conversationId: string | undefined) {
  const isPrivate = useIsPrivate(conversationId);
  const isFriend = useIsPrivateAndFriend(conversationId);
  const isLegacyGroup = useIsLegacyGroup(conversationId);
  if (!conversationId || isLegacyGroup || (isPrivate && !isFriend)) return null;
  return (page: Page) => dispatch(updateConversationSettingsModal({ conversationId, ...page }));
}

export function useToggleConversationSettingsFor(conversationId: string | undefined) {
  const show = useShowConversationSettingsFor(conversationId);
  const isOpen = Boolean(useConversationSettingsModal());
  if (!show) return null;
  return () =>
    isOpen
      ? dispatch(updateConversationSettingsModal(null))
      : show({ settingsModalPage: 'default' });
}

export function useShowNotificationsPageCb(
  conversationId: string | undefined,
): (() => void) | null {
  const isOffered = useShowNotificationFor(conversationId);
  const show = useShowConversationSettingsFor(conversationId);
  if (!isOffered || !show) return null;
  return () => show({ settingsModalPage: 'notifications' });
}

/**
 * The settings dialog has two rows for disappearing messages: one for group admins (`asAdmin`) and one for
 * everybody else. Returns the function for a click on the row, or null if the row is not meant for us.
 */
export function useShowDisappearingMessagesCb(
  conversationId: string | undefined,
  { asAdmin }: { asAdmin: boolean },
): (() => void) | null {
  const isPublic = useIsPublic(conversationId);
  const isGroupV2 = useIsGroupV2(conversationId);
  const isOver = useGroupCommonNoShow(conversationId);
  const weAreAdmin = useWeAreAdmin(conversationId);
  const show = useShowConversationSettingsFor(conversationId);
  if (isPublic || isOver || (isGroupV2 && weAreAdmin) !== asAdmin) return null;
  return () => show?.({ settingsModalPage: 'disappearing_message' });
}

/** Shows the files of the open conversation in the panel beside it. */
export function useShowAttachments(conversationId: string | undefined): (() => void) | null {
  const isKicked = useIsKickedFromGroup(conversationId);
  if (!conversationId || isKicked) return null;
  return () => {
    // If the panel still shows the details of a message, show the files instead.
    dispatch(sectionActions.resetRightOverlayMode());
    dispatch(openRightPanel());
    dispatch(updateConversationSettingsModal(null));
  };
}
