import { PubKey } from '../../shared/pub_key';
import { useIsPrivate } from '../../store/conversations/hooks';
import { useMessageDirection } from '../../store/messages/hooks';
import { copyBodyToClipboard } from './messages';

/** None for ids that say nothing outside of their community. */
export function useShowCopyAccountIdCb({
  sender,
  messageId,
}: {
  sender: string | undefined;
  /** offered where somebody else wrote it */
  messageId?: string;
}): (() => void) | null {
  const isPrivate = useIsPrivate(sender);
  const isOurMessage = useMessageDirection(messageId) === 'outgoing';
  if (!sender || !isPrivate || PubKey.isBlinded(sender) || isOurMessage) return null;
  return () => copyBodyToClipboard(sender);
}
