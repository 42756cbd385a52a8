import { Fragment, useId } from 'react';
import { useFieldFocus } from '../../../ui/inputs/InputFrame';
import { Card, PillButton } from '../../../ui/kit/kit';
import { TextField } from './fields';
import styles from './transfers.module.css';
import { usePasswordCheck } from './use_password_check';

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

/** Shows the details of a payment, and asks for the password. */
export function Confirm({
  title,
  rows,
  action,
  problem,
  isIncomplete,
  onBack,
  ...callbacks
}: ConfirmProps) {
  const { form, password, setPassword, error, isChecking, confirm, giveUp } =
    usePasswordCheck(callbacks);
  const field = useFieldFocus<HTMLInputElement>(isChecking, true);
  // The field has the focus, so screen readers would not read what the user confirms.
  const details = useId();
  const isPossible = !isIncomplete && !problem;
  return (
    <Card className={styles.card}>
      <form
        ref={form}
        className={styles.form}
        onSubmit={event => {
          event.preventDefault();
          if (isPossible) void confirm();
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
              giveUp();
              onBack();
            }}
          >
            Back
          </PillButton>
          <PillButton type="submit" $solid disabled={!password || isChecking || !isPossible}>
            {isChecking || (isIncomplete && !problem) ? 'Checking…' : action}
          </PillButton>
        </div>
      </form>
    </Card>
  );
}
