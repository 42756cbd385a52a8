import { useEffect, useEffectEvent } from 'react';

/** An open dialog that draws nothing would keep the keys from everybody else. */
export function useCloseWithoutSubject(subject: unknown, close: () => void): void {
  const closeNow = useEffectEvent(close);
  const isGone = !subject;
  useEffect(() => {
    if (isGone) closeNow();
  }, [isGone]);
}
