import { useCallback, useEffect, useState, useSyncExternalStore } from 'react';
import {
  cachedIdentity,
  refreshZeltolineIdentity,
  type ZeltolineIdentity,
  zeltolineIdentityOf,
} from '../../../network/lines/line_identity';
import { listen } from '../../../shared/news';

/** The line of an account; null when it has none, undefined as long as that is not known. */
export function useZeltoline(vessaId?: string): string | null | undefined {
  const identity = useZeltolineIdentity(vessaId);
  return identity === null ? null : identity?.zeltoline;
}

/** Like `useZeltoline`, but asks again whose the cached line is. For screens that name the line. */
export function useCurrentZeltoline(vessaId?: string): string | null | undefined {
  const identity = useZeltolineIdentity(vessaId, refreshZeltolineIdentity);
  return identity === null ? null : identity?.zeltoline;
}

export function useIsElite(vessaId?: string): boolean {
  return useZeltolineIdentity(vessaId)?.eliteActive === true;
}

/** Null when there is no line, undefined as long as that is not known. */
export function useZeltolineIdentity(
  vessaId?: string,
  lookUp: typeof refreshZeltolineIdentity = zeltolineIdentityOf,
): ZeltolineIdentity | null | undefined {
  const read = useCallback(() => (vessaId ? cachedIdentity(vessaId) : undefined), [vessaId]);
  const cached = useSyncExternalStore(listenToLines, read);
  const [answeredId, setAnsweredId] = useState<string>();
  useEffect(() => {
    if (!vessaId) return;
    let isCurrent = true;
    const end = () => {
      if (isCurrent) setAnsweredId(vessaId);
    };
    lookUp(vessaId).then(end, end);
    return () => {
      isCurrent = false;
    };
  }, [vessaId, lookUp]);
  if (!vessaId) return undefined;
  return cached ?? (answeredId === vessaId ? null : undefined);
}

const listenToLines = (onChange: () => void) => listen('lineChanged', onChange);
