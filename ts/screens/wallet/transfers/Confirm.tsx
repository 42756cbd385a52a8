import { Fragment, useEffect, useRef, useState } from 'react';
import { confirmWithPassword } from '../../../network/account_service/sign_in_again';
import { useIsMainInFront } from '../../../store/section/selectors';
import { Card, PillButton } from '../../../ui/kit/kit';
import { log } from '../../../util/logger';
import { TextField } from './fields';
import styles from './transfers.module.css';

export interface ConfirmProps {
  title: string;
  rows: Array<[label: string, value: string]>;
  /** what the button says */
  action: string;
  onBack: () => void;
  onConfirmed: () => void;
}

/** Starts one payment at most, and none for somebody who has left while the password was checked. */
export function Confirm({ title, rows, action, onBack, onConfirmed }: ConfirmProps) {
  const [password, setPassword] = useState('');
  const [error, setError] = useState<string | null>(null);
  const [isChecking, setIsChecking] = useState(false);
  // two quick clicks come before the next drawing
  const isStarted = useRef(false);
  const hasLeft = useRef(false);
  const isMainInFront = useIsMainInFront();
  // biome-ignore lint/correctness/useExhaustiveDependencies: in a small window the card stays behind the pane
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
          hasAutofocus
        />
        {error && (
          <p className={styles.error} role="alert">
            {error}
          </p>
        )}
        <div className={styles.buttons}>
          <PillButton disabled={isChecking} onClick={onBack}>
            Back
          </PillButton>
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
    log.error('[wallet] the password was not checked', error);
    return "Couldn't check your password. Try again.";
  }
}
