import { useEffect, useRef } from 'react';

/** Focuses a field when it appears, and again after a request, during which the form is disabled. */
export function useFocusWhenIdle(isRunning: boolean) {
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => {
    if (!isRunning) field.current?.focus();
  }, [isRunning]);
  return field;
}
