/** Our own notes can leave the list of chats without losing anything. */
import { ConvoHub } from '../../messaging/conversations/registry';
import { delete1o1 } from '../../messaging/conversations/remove/private_chat';
import { VessaButtonColor } from '../../shared/dialogs';
import { useIsHidden, useIsMe } from '../../store/conversations/hooks';
import { updateConfirmModal } from '../../store/dialogs/slice';
import { getAppDispatch } from '../../store/hooks';

interface OfConversation {
  conversationId: string | undefined;
}

export function useHideNoteToSelfCb({ conversationId }: OfConversation): (() => void) | null {
  const dispatch = getAppDispatch();
  const isMe = useIsMe(conversationId);
  const isHidden = useIsHidden(conversationId);
  if (!conversationId || !isMe || isHidden) return null;
  return () =>
    dispatch(
      updateConfirmModal({
        title: { token: 'noteToSelfHide' },
        i18nMessage: { token: 'noteToSelfHideDescription' },
        okText: { token: 'hide' },
        okTheme: VessaButtonColor.Danger,
        onClickOk: () => delete1o1(conversationId, { justHidePrivate: true, keepMessages: true }),
        onClickClose: () => dispatch(updateConfirmModal(null)),
      }),
    );
}

export function useShowNoteToSelfCb({ conversationId }: OfConversation): (() => void) | null {
  const dispatch = getAppDispatch();
  const isMe = useIsMe(conversationId);
  const isHidden = useIsHidden(conversationId);
  if (!conversationId || !isMe || !isHidden) return null;
  return () =>
    dispatch(
      updateConfirmModal({
        title: { token: 'showNoteToSelf' },
        i18nMessage: { token: 'showNoteToSelfDescription' },
        okText: { token: 'show' },
        closeTheme: VessaButtonColor.TextPrimary,
        onClickOk: () => ConvoHub.use().get(conversationId)?.unhideIfNeeded(),
        onClickClose: () => dispatch(updateConfirmModal(null)),
      }),
    );
}
