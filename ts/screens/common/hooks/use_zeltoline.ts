import { useCallback, useEffect, useState, useSyncExternalStore } from 'react';
import { isSignInExpired, zeltoAccount } from '../../../network/account_service/stored_sign_in';
import {
  cachedIdentity,
  refreshZeltolineIdentity,
  type ZeltolineIdentity,
  zeltolineIdentityOf,
} from '../../../network/lines/line_identity';
import { listen } from '../../../shared/events';
import { DURATION } from '../../../util/constants';
import { listenToSettings } from './use_setting';

const PAUSE = 10 * DURATION.SECONDS;

/** Returns the Zeltoline with which we are signed in to the account service, or undefined. */
export function useOurZeltoline(): string | undefined {
  return useSyncExternalStore(listenToSettings, () => zeltoAccount()?.zeltoline);
}

/** Returns false if we are signed out of the account service, or if the session has expired. */
export function useIsSignedIn(): boolean {
  return useSyncExternalStore(
    listenToSettings,
    () => zeltoAccount() !== null && !isSignInExpired(),
  );
}

/**
 * Returns the Zeltoline (an 11-digit number) of an account. Returns null if the account has none, and
 * undefined until that is known.
 */
export function useZeltoline(vessaId?: string): string | null | undefined {
  const identity = useZeltolineIdentity(vessaId);
  return identity === null ? null : identity?.zeltoline;
}

/** Like `useZeltoline`, but repeats failed lookups. Use it where the Zeltoline is shown. */
export function useShownZeltoline(vessaId?: string): string | null | undefined {
  const identity = useZeltolineIdentity(vessaId, zeltolineIdentityOf, true);
  return identity === null ? null : identity?.zeltoline;
}

export function useIsElite(vessaId?: string): boolean {
  return useZeltolineIdentity(vessaId)?.eliteActive === true;
}

/**
 * Returns an account's Zeltoline with its details, such as the user name. Returns null if the account has no
 * Zeltoline, and undefined until that is known. If `lookUp` is `refreshZeltolineIdentity`, also asks again when
 * the user returns to the window, since they may have changed their user name on another device. Use that only
 * for our own account: the account service would learn whose details we are reading. With `isRepeated`, repeats
 * failed lookups.
 */
export function useZeltolineIdentity(
  vessaId?: string,
  lookUp: typeof refreshZeltolineIdentity = zeltolineIdentityOf,
  isRepeated = lookUp === refreshZeltolineIdentity,
): ZeltolineIdentity | null | undefined {
  const read = useCallback(() => (vessaId ? cachedIdentity(vessaId) : undefined), [vessaId]);
  const cached = useSyncExternalStore(listenToLines, read);
  const [answeredId, setAnsweredId] = useState<string>();
  useEffect(() => {
    if (!vessaId) return;
    let isCurrent = true;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const end = () => {
      if (isCurrent) setAnsweredId(vessaId);
    };
    const tryAgain = () => {
      clearTimeout(timer);
      if (isCurrent) timer = setTimeout(start, PAUSE);
    };
    const start = () => void lookUp(vessaId).then(end, isRepeated ? tryAgain : end);
    start();
    if (lookUp === refreshZeltolineIdentity) window.addEventListener('focus', start);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
      window.removeEventListener('focus', start);
    };
  }, [vessaId, lookUp, isRepeated]);
  if (!vessaId) return undefined;
  return cached ?? (answeredId === vessaId ? null : undefined);
}

const listenToLines = (onChange: () => void) => listen('lineChanged', onChange);
