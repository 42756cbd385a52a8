import { useEffect, useState } from 'react';
import type { LightboxMediaItem } from '../../../../shared/dialogs';
import { listen } from '../../../../shared/news';

/** What has disappeared from a chat, or was taken back, cannot be looked at any longer. */
export function useMediaThatRemain(
  media: LightboxMediaItem[],
  conversationId: string,
): LightboxMediaItem[] {
  const [remaining, setRemaining] = useState(media);
  useEffect(() => {
    const forget = (messageIds: string[]) =>
      setRemaining(before =>
        before.some(one => messageIds.includes(one.messageId))
          ? before.filter(one => !messageIds.includes(one.messageId))
          : before,
      );
    const ends = [
      listen('messagesDeleted', gone => forget(gone.map(one => one.messageId))),
      listen('messagesExpired', gone => forget(gone.map(one => one.messageId))),
      listen('messagesChanged', changed =>
        forget(
          changed
            .filter(({ propsForMessage }) => propsForMessage.isDeleted)
            .map(({ propsForMessage }) => propsForMessage.id),
        ),
      ),
      listen('messagesCleared', cleared => {
        if (cleared === conversationId) setRemaining([]);
      }),
    ];
    return () => {
      for (const end of ends) end();
    };
  }, [conversationId]);
  return remaining;
}
