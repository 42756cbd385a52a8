import { useEffect, useState } from 'react';
import {
  cachedIdentity,
  type ZeltolineIdentity,
  zeltolineIdentityOf,
} from '../../../network/lines/line_identity';

/** The line of an account; null when it has none, undefined as long as that is not known. */
export function useZeltoline(vessaId?: string): string | null | undefined {
  const identity = useZeltolineIdentity(vessaId);
  return identity === null ? null : identity?.zeltoline;
}

export function useIsElite(vessaId?: string): boolean {
  return useZeltolineIdentity(vessaId)?.eliteActive === true;
}

/** Null when there is no line, undefined as long as that is not known. */
export function useZeltolineIdentity(vessaId?: string): ZeltolineIdentity | null | undefined {
  const [answer, setAnswer] = useState<{ id: string; identity: ZeltolineIdentity | null }>();
  useEffect(() => {
    if (!vessaId) return;
    let isCurrent = true;
    const show = (identity: ZeltolineIdentity | null) => {
      if (isCurrent) setAnswer({ id: vessaId, identity });
    };
    zeltolineIdentityOf(vessaId).then(show, () => show(null));
    return () => {
      isCurrent = false;
    };
  }, [vessaId]);
  if (!vessaId) return undefined;
  return cachedIdentity(vessaId) ?? (answer?.id === vessaId ? answer.identity : undefined);
}
