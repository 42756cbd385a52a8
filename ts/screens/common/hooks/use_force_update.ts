import { useReducer } from 'react';

/** Returns a function that renders the component again. For data without change events. */
export function useForceUpdate(): () => void {
  const [, forceUpdate] = useReducer((count: number) => count + 1, 0);
  return forceUpdate;
}
