import { Fragment, useEffect, useRef, useState } from 'react';
import { confirmWithPassword } from '../../../network/account_service/sign_in_again';
import { useIsMainInFront } from '../../../store/section/selectors';
import { useFieldFocus } from '../../../ui/inputs/InputFrame';
import { Card, PillButton } from '../../../ui/kit/kit';
import { log } from '../../../util/logger';
import { TextField } from './fields';
import styles from './transfers.module.css';

export interface ConfirmProps {
  title: string;
  rows: Array<[label: string, value: string]>;
  /** The text of the button. */
  action: string;
  onBack: () => void;
  onConfirmed: () => void;
}

/**
 * Asks for the password before a payment. Calls `onConfirmed` only once, and not if the user has left while
 * the password was being checked.
 */
export function Confirm({ title, rows, action, onBack, onConfirmed }: ConfirmProps) {
  const [password, setPassword] = useState('');
  const [error, setError] = useState<string | null>(null);
  const [isChecking, setIsChecking] = useState(false);
  // A ref, because a second quick click comes before React has updated the state.
  const isStarted = useRef(false);
  const hasLeft = useRef(false);
  const isMainInFront = useIsMainInFront();
  const field = useFieldFocus<HTMLInputElement>(isChecking, true);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a small window hides the card without unmounting it
  useEffect(() => {
    return () => {
      hasLeft.current = true;
    };
  }, [isMainInFront]);

  const confirm = async () => {
    if (!password || isStarted.current) return;
    isStarted.current = true;
    hasLeft.current = false;
    setError(null);
    setIsChecking(true);
    const problem = await check(password);
    if (!problem && !hasLeft.current) {
      setPassword('');
      onConfirmed();
      return;
    }
    isStarted.current = false;
    setError(problem);
    setIsChecking(false);
  };
  return (
    <Card className={styles.card}>
      <form
        className={styles.form}
        onSubmit={event => {
          event.preventDefault();
          void confirm();
        }}
      >
        <h3>{title}</h3>
        <dl>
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
          value={password}
          onChange={setPassword}
          ref={field}
        />
        {error && (
          <p className={styles.error} role="alert">
            {error}
          </p>
        )}
        <div className={styles.buttons}>
          <PillButton onClick={onBack}>Back</PillButton>
          <PillButton type="submit" $solid disabled={!password || isChecking}>
            {isChecking ? 'Checking…' : action}
          </PillButton>
        </div>
      </form>
    </Card>
  );
}

async function check(password: string): Promise<string | null> {
  try {
    return await confirmWithPassword(password);
  } catch (error) {
    log.error('[wallet] could not check the password', error);
    return "Couldn't check your password. Try again.";
  }
}
