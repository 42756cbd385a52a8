import { useEffect, useRef, useState } from 'react';
import { confirmWithPassword } from '../../../network/account_service/sign_in_again';
import { getState } from '../../../store/page_store';
import { log } from '../../../util/logger';
import { finishBeforeClosing } from '../../../util/unfinished_work';
import { isNoticed, useOnLeave } from '../use_on_leave';

/**
 * What the user is doing, and what happens if they leave:
 *
 * | Step       | Next step                                       | After leaving                              |
 * | ---------- | ----------------------------------------------- | ------------------------------------------ |
 * | `typing`   | `checking` when the user confirms               | `onCancelled`, if a password was typed     |
 * | `checking` | `over` if the password is right, else `typing`  | `left` and `onCancelled`, but not after    |
 * |            |                                                 | answering a call: then the payment goes on |
 * | `left`     | `typing` when the answer comes, which is ignored | as in `typing`                             |
 * | `over`     | none: the payment has begun, or is given up     | nothing                                    |
 */
type Step = 'typing' | 'checking' | 'left' | 'over';

interface Callbacks {
  onConfirmed: () => void;
  /** Called if the user may believe that the payment was made, but has left before it could begin. */
  onCancelled: (reason: string) => void;
}

/** Identifies the confirmation that was opened last. */
let newest: object | undefined;

/**
 * Checks the password before a payment. Calls `onConfirmed` only once, and not if the user has left while the
 * password was being checked.
 */
export function usePasswordCheck({ onConfirmed, onCancelled }: Callbacks) {
  const [password, setPassword] = useState('');
  const [error, setError] = useState<string | null>(null);
  const [isChecking, setIsChecking] = useState(false);
  // A ref, because a second quick click comes before React has updated the state.
  const step = useRef<Step>('typing');
  useEffect(() => {
    newest = step;
  }, []);
  const form = useOnLeave<HTMLFormElement>(() => {
    if (step.current === 'over') return;
    if (step.current === 'checking') {
      // Answering a call opens a chat, but is no reason to cancel the payment.
      if (isCallBeingAnswered()) return;
      step.current = 'left';
    }
    if (password && !error) onCancelled('You left before the payment was confirmed.');
  });

  const confirm = async () => {
    if (!password || step.current !== 'typing') return;
    step.current = 'checking';
    setError(null);
    setIsChecking(true);
    const problem = await finishBeforeClosing(check(password));
    // After a call, the user may have begun the same payment again.
    const refusal = problem ?? (newest === step ? null : 'You have begun another payment.');
    const isWanted = step.current === 'checking';
    if (isWanted && !refusal) {
      step.current = 'over';
      onConfirmed();
      return;
    }
    step.current = 'typing';
    setError(refusal);
    setIsChecking(false);
    const isMissed = isWanted && refusal && !(await isNoticed(form));
    // The user may have gone back to the form, or confirmed again.
    if (isMissed && step.current === 'typing') onCancelled(refusal);
  };
  /** Call it when the user goes back to the form. */
  const giveUp = () => {
    step.current = 'over';
  };
  return { form, password, setPassword, error, isChecking, confirm, giveUp };
}

function isCallBeingAnswered(): boolean {
  const call = getState()?.call;
  return call?.ongoingCallStatus === 'connecting' && !call.isReconnecting;
}

async function check(password: string): Promise<string | null> {
  try {
    return await confirmWithPassword(password);
  } catch (error) {
    log.error('[wallet] could not check the password', error);
    return "Couldn't check your password. Try again.";
  }
}
