import { useEffect, useState } from 'react';
import { log } from '../../../util/logger';

/**
 * Returns `copy`, which copies a text to the clipboard, and `isCopied`, which is true afterwards, for
 * `durationMs` or until the component unmounts.
 */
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
      error => log.error('[onboarding] could not copy to the clipboard', error),
    );
  return { isCopied: copies > 0, copy };
}
