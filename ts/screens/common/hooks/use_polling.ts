/*
 * Repeats a request on a timer and keeps its latest data and error in React state.
 */
import isEqual from 'lodash/isEqual.js';
import { useEffect, useState } from 'react';
import { log } from '../../../util/logger';

/**
 * Calls `ask` at once and then regularly. Starts again when an argument changes, so pass a stable function.
 */
export function usePolling<Data>(ask: () => Promise<Data>, intervalMs: number, name: string) {
  const [state, setState] = useState<{ data: Data | null; error: Error | null }>({
    data: null,
    error: null,
  });
  useEffect(() => {
    let isOver = false;
    const poll = async () => {
      try {
        const data = await ask();
        // Drops an answer that arrives after cleanup. For equal data, returning the old object
        // spares a render.
        if (!isOver)
          setState(old => (isEqual(old, { data, error: null }) ? old : { data, error: null }));
      } catch (error) {
        log.error(`${name} polling error:`, error);
        // Keeps the last good data beside the error, until the next success clears the error.
        if (!isOver) setState(({ data }) => ({ data, error: error as Error }));
      }
    };
    void poll();
    const timer = setInterval(poll, intervalMs);
    return () => {
      isOver = true;
      clearInterval(timer);
    };
  }, [ask, intervalMs, name]);
  return state;
}
