import { useSyncExternalStore } from 'react';
import { DURATION } from '../../../util/constants';

const CHECK_INTERVAL = 10 * DURATION.SECONDS;

const checks = new Set<() => void>();
let timer: ReturnType<typeof setInterval> | undefined;

/**
 * Returns the result of `read` for the current time of the computer. Renders the component again when the
 * result changes, for example at midnight.
 */
export function useClock<Value extends string | number>(read: (now: number) => Value): Value {
  return useSyncExternalStore(subscribe, () => read(Date.now()));
}

/**
 * Returns the offset of the computer's time zone in minutes. Renders the component again when it changes, for
 * example because the user travels.
 */
export const useTimeZone = () => useClock(now => new Date(now).getTimezoneOffset());

/** All components share one timer, since a list can contain hundreds of them. */
function subscribe(check: () => void): () => void {
  checks.add(check);
  timer ??= setInterval(() => {
    for (const one of checks) one();
  }, CHECK_INTERVAL);
  return () => {
    checks.delete(check);
    if (checks.size > 0) return;
    clearInterval(timer);
    timer = undefined;
  };
}
