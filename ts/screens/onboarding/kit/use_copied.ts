import { useEffect, useState } from 'react';
import { log } from '../../../util/logger';

/** Whether the copy has just been made: for so long, or for as long as the screen is there. */
export function useCopied(durationMs?: number) {
  const [copies, setCopies] = useState(0);
  useEffect(() => {
    if (copies === 0 || durationMs === undefined) return;
    const timer = setTimeout(() => setCopies(0), durationMs);
    return () => clearTimeout(timer);
  }, [copies, durationMs]);
  const copy = (text: string) =>
    void navigator.clipboard.writeText(text).then(
      () => setCopies(count => count + 1),
      error => log.error('[onboarding] nothing was copied', error),
    );
  return { isCopied: copies > 0, copy };
}
