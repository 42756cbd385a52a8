import { Fragment, useEffect, useId, useRef, useState } from 'react';
import { confirmWithPassword } from '../../../network/account_service/sign_in_again';
import { getState } from '../../../store/page_store';
import { useFieldFocus } from '../../../ui/inputs/InputFrame';
import { Card, PillButton } from '../../../ui/kit/kit';
import { log } from '../../../util/logger';
import { finishBeforeClosing } from '../../../util/unfinished_work';
import { useOnLeave } from '../use_on_leave';
import { TextField } from './fields';
import styles from './transfers.module.css';

export interface ConfirmProps {
  title: string;
  rows: Array<[label: string, value: string]>;
  /** The text of the button. */
  action: string;
  /** Why the payment can't be made. */
  problem?: string;
  /** True while the rows are incomplete. The user has to see them all before confirming. */
  isIncomplete: boolean;
  onBack: () => void;
  onConfirmed: () => void;
  /** Called if the user may believe that the payment was made, but has left before it could begin. */
  onCancelled: (reason: string) => void;
}

/** Identifies the confirmation that was opened last. */
let newest: object | undefined;

/**
 * Asks for the password before a payment. Calls `onConfirmed` only once, and not if the user has left while
 * the password was being checked.
 */
export function Confirm({
  title,
  rows,
  action,
  problem,
  isIncomplete,
  onBack,
  onConfirmed,
  onCancelled,
}: ConfirmProps) {
  const [password, setPassword] = useState('');
  const [error, setError] = useState<string | null>(null);
  const [isChecking, setIsChecking] = useState(false);
  // A ref, because a second quick click comes before React has updated the state. "over" means that the
  // payment has begun, or that the user has gone back to the form.
  const step = useRef<'typing' | 'checking' | 'left' | 'over'>('typing');
  const field = useFieldFocus<HTMLInputElement>(isChecking, true);
  useEffect(() => {
    newest = step;
  }, []);
  // The field has the focus, so screen readers would not read what the user confirms.
  const details = useId();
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
    if (!password || isIncomplete || problem || step.current !== 'typing') return;
    step.current = 'checking';
    setError(null);
    setIsChecking(true);
    const found = await finishBeforeClosing(check(password));
    // After a call, the user may have begun the same payment again.
    const refusal = found ?? (newest === step ? null : 'You have begun another payment.');
    if (step.current === 'checking') {
      if (!refusal) {
        step.current = 'over';
        onConfirmed();
        return;
      }
      if (!form.current) onCancelled(refusal);
    }
    step.current = 'typing';
    setError(refusal);
    setIsChecking(false);
  };
  return (
    <Card className={styles.card}>
      <form
        ref={form}
        className={styles.form}
        onSubmit={event => {
          event.preventDefault();
          void confirm();
        }}
      >
        <h3>{title}</h3>
        <dl id={details}>
          {rows.map(([label, value]) => (
            <Fragment key={label}>
              <dt>{label}</dt>
              <dd>{value}</dd>
            </Fragment>
          ))}
        </dl>
        <TextField
          label="Confirm with your Zelto App password"
          type="password"
          placeholder="Password"
          aria-describedby={details}
          value={password}
          onChange={setPassword}
          ref={field}
        />
        <p className={`${styles.error} ${styles.line}`} role="alert">
          {problem ?? error}
        </p>
        <div className={styles.buttons}>
          <PillButton
            onClick={() => {
              step.current = 'over';
              onBack();
            }}
          >
            Back
          </PillButton>
          <PillButton
            type="submit"
            $solid
            disabled={!password || isChecking || isIncomplete || Boolean(problem)}
          >
            {isChecking || (isIncomplete && !problem) ? 'Checking…' : action}
          </PillButton>
        </div>
      </form>
    </Card>
  );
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
