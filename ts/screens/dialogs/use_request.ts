import { useState } from 'react';
import { runAction } from '../actions/run_action';
import { useIsHere } from '../common/hooks/use_is_here';

/** Runs a dialog's async request. Ignores the result if the dialog was closed in the meantime. */
export function useRequest() {
  const [isRunning, setIsRunning] = useState(false);
  const isHere = useIsHere();
  /** Calls `onDone` if the request resolves to true. A request that throws shows an error notice. */
  const run = async (request: () => Promise<boolean>, onDone: () => void) => {
    setIsRunning(true);
    let isDone = false;
    await runAction(async () => {
      isDone = await request();
    });
    if (!isHere()) return;
    setIsRunning(false);
    if (isDone) onDone();
  };
  return { isRunning, run };
}
