/*
 * Keeps its own copy of a list of media and shortens it at each `messagesGone` event for the
 * conversation.
 */
import { useEffect, useState } from 'react';
import type { LightboxMediaItem } from '../../../../shared/dialogs';
import { listen } from '../../../../shared/news';

/** Returns the media without those whose messages were deleted or have disappeared in the meantime. */
export function useMediaThatRemain(
  media: LightboxMediaItem[],
  conversationId: string,
): LightboxMediaItem[] {
  const [remaining, setRemaining] = useState(media);
  useEffect(() => {
    return listen('messagesGone', ({ conversationId: emptied, messageIds }) => {
      if (emptied !== conversationId) return;
      setRemaining(before => {
        // No `messageIds` means that the conversation was emptied, so nothing is kept.
        const kept = messageIds ? before.filter(one => !messageIds.includes(one.messageId)) : [];
        // The same array tells React that nothing changed.
        return kept.length < before.length ? kept : before;
      });
    });
  }, [conversationId]);
  return remaining;
}
