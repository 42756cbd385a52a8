import { declineConversationWithoutConfirm } from '../../messaging/conversations/decline_request';
import { type ConfirmModalState, VessaButtonColor } from '../../shared/dialogs';
import { PubKey } from '../../shared/pub_key';
import {
  useConversationPropsById,
  useConversationUsernameWithFallback,
  useIsIncomingRequest,
} from '../../store/conversations/hooks';
import { updateConfirmModal } from '../../store/dialogs/slice';
import { getAppDispatch } from '../../store/hooks';

/** Asks first. None where nobody waits for our answer. */
export function useDeclineMessageRequest({
  conversationId,
  alsoBlock,
}: {
  conversationId: string | undefined;
  alsoBlock: boolean;
}): (() => void) | null {
  const dispatch = getAppDispatch();
  const isRequest = useIsIncomingRequest(conversationId);
  const isGroup = PubKey.is03Pubkey(conversationId);
  const inviter = useConversationPropsById(conversationId)?.conversationIdOrigin;
  const name = useConversationUsernameWithFallback(true, isGroup ? inviter : conversationId);
  if (!conversationId || !isRequest) return null;
  const token = alsoBlock ? 'block' : 'delete';
  const question: ConfirmModalState['i18nMessage'] = alsoBlock
    ? { token: 'blockDescription', name }
    : { token: isGroup ? 'groupInviteDelete' : 'messageRequestsDelete' };
  const close = () => dispatch(updateConfirmModal(null));
  return () =>
    dispatch(
      updateConfirmModal({
        title: { token },
        i18nMessage: question,
        okText: { token },
        okTheme: VessaButtonColor.Danger,
        onClickOk: () => declineConversationWithoutConfirm({ conversationId, alsoBlock }),
        onClickClose: close,
      }),
    );
}
