import { useState } from 'react';
import { useAppSelector } from '../../../../store/hooks';

/** Returns true while the message is highlighted because the user has jumped to it. */
export function useFlash(messageId: string): boolean {
  const [isFlashing, setIsFlashing] = useState(false);
  const shouldFlash = useAppSelector(({ conversations }) => {
    if (conversations.animateQuotedMessageId !== messageId) return false;
    // Marking the chat as read resets `shouldHighlightMessage`, but must not end a running highlight.
    return isFlashing || conversations.shouldHighlightMessage;
  });
  if (shouldFlash !== isFlashing) setIsFlashing(shouldFlash);
  return shouldFlash;
}
