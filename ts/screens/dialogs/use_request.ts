import { useEffect, useRef, useState } from 'react';
import { log } from '../../util/logger';

/** For what a dialog asks of others, one thing at a time. Whoever closes it meanwhile is left in peace. */
export function useRequest() {
  const [isRunning, setIsRunning] = useState(false);
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  /** The request says whether all of it was done. One that throws was not. */
  const run = async (request: () => Promise<boolean>, onDone: () => void) => {
    setIsRunning(true);
    const isDone = await request().catch(error => {
      log.error('what a dialog asked for has failed:', error);
      return false;
    });
    if (!isOpen.current) return;
    setIsRunning(false);
    if (isDone) onDone();
  };
  return { isRunning, run };
}

/** A field that rests during a request has the focus before and after it. */
export function useFocusWhenIdle(isRunning: boolean) {
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => {
    if (!isRunning) field.current?.focus();
  }, [isRunning]);
  return field;
}
