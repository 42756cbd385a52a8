import { delete1o1 } from '../../../messaging/conversations/remove/private_chat';
import { PubKey } from '../../../shared/pub_key';
import {
  useConversationUsernameWithFallback,
  useIsBlocked,
  useIsIncomingRequest,
  useIsMe,
  useIsPrivate,
} from '../../../store/conversations/hooks';
import { prepareToClose } from '../../../store/dialogs/prepare_to_close';
import { confirmFirst } from '../confirm';

/**
 * Deletes the chat and the contact. Their next message will then be a message request, unless they are
 * blocked.
 */
export function useShowDeletePrivateContactCb(conversationId: string | undefined) {
  const isBlocked = useIsBlocked(conversationId);
  return useDeletePrivate(conversationId, {
    title: 'contactDelete',
    question: isBlocked ? 'deleteConversationDescription' : 'deleteContactDescription',
    justHidePrivate: false,
  });
}

/** Deletes the messages and hides the chat. The contact is kept. */
export const useShowDeletePrivateConversationCb = (conversationId: string | undefined) =>
  useDeletePrivate(conversationId, {
    title: 'conversationsDelete',
    // If we know the contact only by a blinded id from a community, the deletion isn't synced to our other
    // devices, so the text mustn't say so.
    question: PubKey.isBlinded(conversationId)
      ? 'clearMessagesChatDescriptionUpdated'
      : 'deleteConversationDescription',
    justHidePrivate: true,
  });

interface Deletion {
  title: 'contactDelete' | 'conversationsDelete';
  question:
    | 'deleteContactDescription'
    | 'deleteConversationDescription'
    | 'clearMessagesChatDescriptionUpdated';
  justHidePrivate: boolean;
}

function useDeletePrivate(
  conversationId: string | undefined,
  { title, question, justHidePrivate }: Deletion,
): (() => void) | null {
  const isPrivate = useIsPrivate(conversationId);
  const isRequest = useIsIncomingRequest(conversationId);
  const isMe = useIsMe(conversationId);
  const name = useConversationUsernameWithFallback(true, conversationId);
  if (!conversationId || !isPrivate || isRequest || isMe) return null;
  return () =>
    confirmFirst({
      title: { token: title },
      i18nMessage: { token: question, name },
      okText: { token: 'delete' },
      conversationId,
      onClickOk: async () => {
        const closeSettings = prepareToClose('conversationSettingsModal');
        await delete1o1(conversationId, { justHidePrivate, keepMessages: false });
        closeSettings();
      },
    });
}
