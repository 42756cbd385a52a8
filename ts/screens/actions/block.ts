import { PubKey } from '../../shared/pub_key';
import {
  useIsBlocked,
  useIsIncomingRequest,
  useIsMe,
  useIsPrivate,
} from '../../store/conversations/hooks';
import { updateBlockOrUnblockModal } from '../../store/dialogs/slice';
import { useAppDispatch } from '../../store/hooks';
import { LUCIDE_ICONS_UNICODE } from '../../ui/icons/font_icons';

/**
 * Returns the action that blocks or unblocks a contact, or null if it is not offered. We can't block a
 * blinded id, because we don't know its account. Message requests have a "Block" button of their own.
 */
export function useShowBlockUnblock(convoId: string | undefined) {
  const dispatch = useAppDispatch();
  const isMe = useIsMe(convoId);
  const isPrivate = useIsPrivate(convoId);
  const isRequest = useIsIncomingRequest(convoId);
  const isBlocked = useIsBlocked(convoId);
  if (!convoId || isMe || !isPrivate || isRequest || PubKey.isBlinded(convoId)) return null;
  const open = (action: 'block' | 'unblock') => () =>
    dispatch(updateBlockOrUnblockModal({ action, pubkeys: [convoId] }));
  return isBlocked
    ? ({
        action: 'can_be_unblocked',
        token: 'blockUnblock',
        icon: LUCIDE_ICONS_UNICODE.USER_ROUND_CHECK,
        cb: open('unblock'),
      } as const)
    : ({
        action: 'can_be_blocked',
        token: 'block',
        icon: LUCIDE_ICONS_UNICODE.USER_ROUND_X,
        cb: open('block'),
      } as const);
}
