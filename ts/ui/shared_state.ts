import { useSyncExternalStore } from 'react';

/**
 * Creates state that several components show. It is kept while none of them is on the screen. Code outside of
 * components can read and set it, too.
 */
export function createSharedState<State>(state: State) {
  const listeners = new Set<() => void>();
  const get = () => state;
  /**
   * Calls the listener each time the state is set, even to the same value. Returns a function that removes the
   * listener.
   */
  const subscribe = (listener: () => void) => {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  };
  return {
    get,
    set(newState: State): void {
      state = newState;
      for (const listener of listeners) listener();
    },
    subscribe,
    /** Returns true if a component on the screen uses the state. */
    isShown: () => listeners.size > 0,
    useValue: () => useSyncExternalStore(subscribe, get),
  };
}
