import { PubKey } from '../../shared/pub_key';
import { useIsPrivate } from '../../store/conversations/hooks';
import { useMessageDirection } from '../../store/messages/hooks';
import { copyBodyToClipboard } from './messages';

/**
 * Returns a function that copies a person's account id. Returns null for groups, and for blinded ids, which
 * are useless outside their community.
 */
export function useShowCopyAccountIdCb({
  sender,
  messageId,
}: {
  sender: string | undefined;
  /** If set, the action is only offered when somebody else wrote this message. */
  messageId?: string;
}): (() => void) | null {
  const isPrivate = useIsPrivate(sender);
  const isOurMessage = useMessageDirection(messageId) === 'outgoing';
  if (!sender || !isPrivate || PubKey.isBlinded(sender) || isOurMessage) return null;
  return () => copyBodyToClipboard(sender);
}
