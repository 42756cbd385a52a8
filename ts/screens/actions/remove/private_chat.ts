import { delete1o1 } from '../../../messaging/conversations/remove/private_chat';
import {
  useConversationUsernameWithFallback,
  useIsIncomingRequest,
  useIsMe,
  useIsPrivate,
} from '../../../store/conversations/hooks';
import { updateConversationSettingsModal } from '../../../store/dialogs/slice';
import { dispatch } from '../../../store/page_store';
import { confirmFirst } from '../confirm';

interface OfConversation {
  conversationId: string | undefined;
}

/** The next message from this person will be a request. */
export function useShowDeletePrivateContactCb({
  conversationId,
}: OfConversation): (() => void) | null {
  const isShown = useShowDeletePrivate(conversationId);
  const name = useConversationUsernameWithFallback(true, conversationId);
  if (!conversationId || !isShown) return null;
  return () =>
    confirmFirst({
      title: { token: 'contactDelete' },
      i18nMessage: { token: 'deleteContactDescription', name },
      okText: { token: 'delete' },
      onClickOk: () => remove(conversationId, { justHidePrivate: false }),
    });
}

/** The contact stays. */
export function useShowDeletePrivateConversationCb({
  conversationId,
}: OfConversation): (() => void) | null {
  const isShown = useShowDeletePrivate(conversationId);
  const name = useConversationUsernameWithFallback(true, conversationId);
  if (!conversationId || !isShown) return null;
  return () =>
    confirmFirst({
      title: { token: 'conversationsDelete' },
      i18nMessage: { token: 'deleteConversationDescription', name },
      okText: { token: 'delete' },
      onClickOk: () => remove(conversationId, { justHidePrivate: true }),
    });
}

function useShowDeletePrivate(conversationId: string | undefined): boolean {
  const isPrivate = useIsPrivate(conversationId);
  const isRequest = useIsIncomingRequest(conversationId);
  const isMe = useIsMe(conversationId);
  return isPrivate && !isRequest && !isMe;
}

async function remove(conversationId: string, how: { justHidePrivate: boolean }): Promise<void> {
  await delete1o1(conversationId, { ...how, keepMessages: false });
  dispatch(updateConversationSettingsModal(null));
}
