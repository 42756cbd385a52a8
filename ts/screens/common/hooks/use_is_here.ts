import { useEffect, useRef } from 'react';

/**
 * Returns a function that returns true while the component is shown. After an async request, it tells whether
 * the user has left the screen in the meantime.
 */
export function useIsHere(): () => boolean {
  const isHere = useRef(true);
  useEffect(() => {
    isHere.current = true;
    return () => {
      isHere.current = false;
    };
  }, []);
  return () => isHere.current;
}
