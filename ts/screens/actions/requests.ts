/*
 * Supplies the callbacks that answer a message request or a group invitation. Both hooks return
 * null unless the conversation is an incoming request. Accepting runs at once through runAction,
 * while declining, with or without blocking, first goes through a confirm dialog.
 */
import { handleAcceptConversationRequestWithoutConfirm } from '../../messaging/conversations/accept_request';
import { declineConversationWithoutConfirm } from '../../messaging/conversations/decline_request';
import { NetworkTime } from '../../network/storage/network_time';
import type { ConfirmModalState } from '../../shared/dialogs';
import { PubKey } from '../../shared/pub_key';
import {
  useConversationPropsById,
  useConversationUsernameWithFallback,
  useIsIncomingRequest,
} from '../../store/conversations/hooks';
import { confirmFirst } from './confirm';
import { runAction } from './run_action';

export function useAcceptMessageRequest(
  conversationId: string | undefined,
): (() => Promise<unknown>) | null {
  const isRequest = useIsIncomingRequest(conversationId);
  if (!conversationId || !isRequest) return null;
  // The timestamp is taken when the user accepts, not when the hook renders. The promise resolves
  // to false if accepting fails, since runAction catches the error.
  return () =>
    runAction(() =>
      handleAcceptConversationRequestWithoutConfirm({
        convoId: conversationId,
        approvalMessageTimestamp: NetworkTime.now(),
      }),
    );
}

/**
 * Returns a function that declines a request or an invitation after asking the user. Returns null if there is
 * none.
 */
export function useDeclineMessageRequest(
  conversationId: string | undefined,
  { alsoBlock }: { alsoBlock: boolean },
): (() => void) | null {
  const isRequest = useIsIncomingRequest(conversationId);
  const isGroup = PubKey.is03Pubkey(conversationId);
  const inviter = useConversationPropsById(conversationId)?.conversationIdOrigin;
  // For a group this is the inviter's name, because blocking concerns that person and not the
  // group. Only the block question uses it, and that is reached only with a known inviter.
  const name = useConversationUsernameWithFallback(true, isGroup ? inviter : conversationId);
  if (!conversationId || !isRequest) return null;
  // Don't offer to block the person who invited us to a group if this device doesn't know their id.
  if (alsoBlock && isGroup && !PubKey.is05Pubkey(inviter)) return null;
  const token = alsoBlock ? 'block' : 'delete';
  // Declining a group invitation without blocking, for example, gives the title "delete" and the
  // question "groupInviteDelete".
  const question: ConfirmModalState['i18nMessage'] = alsoBlock
    ? { token: 'blockDescription', name }
    : { token: isGroup ? 'groupInviteDelete' : 'messageRequestsDelete' };
  return () =>
    confirmFirst({
      title: { token },
      i18nMessage: question,
      okText: { token },
      conversationId,
      onClickOk: () => declineConversationWithoutConfirm({ conversationId, alsoBlock }),
    });
}
