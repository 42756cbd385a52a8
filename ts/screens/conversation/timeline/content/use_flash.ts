import { useState } from 'react';
import { useAppSelector } from '../../../../store/hooks';

/** Marks the message that a jump has led to, for as long as the list shows it as such. */
export function useFlash(messageId: string): boolean {
  const [isFlashing, setIsFlashing] = useState(false);
  const shouldFlash = useAppSelector(({ conversations }) => {
    if (conversations.animateQuotedMessageId !== messageId) return false;
    // what was read meanwhile ends no flash that has begun
    return isFlashing || conversations.shouldHighlightMessage;
  });
  if (shouldFlash !== isFlashing) setIsFlashing(shouldFlash);
  return shouldFlash;
}
