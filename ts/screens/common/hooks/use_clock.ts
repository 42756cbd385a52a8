import { useSyncExternalStore } from 'react';
import { DURATION } from '../../../util/constants';

const CHECK_INTERVAL = 10 * DURATION.SECONDS;

const checks = new Set<() => void>();
let timer: ReturnType<typeof setInterval> | undefined;

/**
 * What `read` makes of the computer's time. The component is drawn anew when that changes: at midnight, and after
 * the clock was set.
 */
export function useClock<Value extends string | number>(read: (now: number) => Value): Value {
  return useSyncExternalStore(subscribe, () => read(Date.now()));
}

/** One timer for all: a list has hundreds of times. */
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
