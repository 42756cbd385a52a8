import { useReducer } from 'react';

/** For a component that shows what nobody tells the changes of. */
export function useForceUpdate(): () => void {
  const [, forceUpdate] = useReducer((count: number) => count + 1, 0);
  return forceUpdate;
}
