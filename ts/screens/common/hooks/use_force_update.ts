import { useReducer } from 'react';

/** Returns a function that renders the component again. Needed for data that change without an event. */
export function useForceUpdate(): () => void {
  const [, forceUpdate] = useReducer((count: number) => count + 1, 0);
  return forceUpdate;
}
