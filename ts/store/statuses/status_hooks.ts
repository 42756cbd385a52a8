import { useEffect, useReducer, useSyncExternalStore } from 'react';
import { type StatusRow, StatusStore } from '../../messaging/statuses/store';
import { listen } from '../../shared/news';
import { DURATION } from '../../util/constants';

/** All that there are now, the oldest first. Each minute they are a minute older, and some may be gone. */
export function useStatusRows(): StatusRow[] {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    const timer = setInterval(redraw, DURATION.MINUTES);
    return () => clearInterval(timer);
  }, []);
  return useSyncExternalStore(subscribe, StatusStore.all);
}

export const useHasUnseenStatus = (): boolean =>
  useStatusRows().some(({ mine, viewed }) => !mine && !viewed);

const subscribe = (onChange: () => void) => listen('statusesChanged', onChange);
