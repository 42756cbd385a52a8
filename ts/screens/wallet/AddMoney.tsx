/*
 * Takes an amount in naira, starts a deposit for it and opens the payment page outside the app.
 * The field holds plain text, which is parsed into kobo on every render, and the form can be
 * submitted only while that gives a nonzero amount. A submitted request ends in an error below the
 * field or in a hint to finish paying in the browser. Leaving the form cancels the wait for the
 * request, so a late answer has no effect.
 */
import { useRef, useState } from 'react';
import { formatNaira, parseKobo } from '../../account/payments/amounts';
import type { NairaFailure } from '../../account/payments/naira_result';
import { startDeposit } from '../../account/payments/start_deposit';
import { Card, PillButton } from '../../ui/kit/kit';
import { SignInButton } from './SignInButton';
import { AmountField } from './transfers/fields';
import styles from './transfers/transfers.module.css';
import { useOnLeave } from './use_on_leave';

/**
 * In naira, while the formatter takes kobo: 5000 is formatted as 500,000 kobo for the label, but
 * goes into the field as `5000`.
 */
const PRESETS = [1000, 5000, 10_000, 50_000];

export function AddMoney() {
  const [amount, setAmount] = useState('');
  const [failure, setFailure] = useState<NairaFailure | null>(null);
  const [isStarting, setIsStarting] = useState(false);
  const [isPaying, setIsPaying] = useState(false);
  // A ref, because a second quick click comes before React has updated the state.
  const running = useRef<object>(null);
  const kobo = parseKobo(amount);
  // Emptying the ref is what makes a pending `start` give up. The state is reset as well, because
  // `start` then returns before it would do so itself.
  const form = useOnLeave<HTMLFormElement>(() => {
    running.current = null;
    setIsStarting(false);
  });

  const start = async () => {
    if (!kobo || running.current) return;
    // A new object for each run, compared by identity. If the user leaves and starts again, the
    // older run finds another object in the ref and stops, which a plain boolean couldn't tell.
    const request = {};
    running.current = request;
    setFailure(null);
    setIsStarting(true);
    const started = await startDeposit(kobo);
    // Don't open the browser after the user has left.
    if (running.current !== request) return;
    running.current = null;
    setIsStarting(false);
    if (!started.ok) return setFailure(started);
    setIsPaying(true);
    window.openExternal(started.value.url);
  };
  return (
    <>
      <h2>Add money</h2>
      <Card className={styles.card}>
        <form
          ref={form}
          className={styles.form}
          onSubmit={event => {
            event.preventDefault();
            void start();
          }}
        >
          <AmountField
            label="Amount (₦)"
            value={amount}
            onChange={setAmount}
            readOnly={isStarting}
            hasAutofocus
          />
          <div className={styles.presets}>
            {PRESETS.map(naira => (
              <PillButton
                key={naira}
                disabled={isStarting}
                onClick={() => setAmount(String(naira))}
              >
                {formatNaira(naira * 100).replace('.00', '')}
              </PillButton>
            ))}
          </div>
          {failure && (
            <p className={styles.error} role="alert">
              {failure.error}
            </p>
          )}
          {failure?.needsSignIn && <SignInButton />}
          {isPaying && (
            <p role="status">
              Finish paying in your browser. Your balance updates once the payment lands.
            </p>
          )}
          <PillButton type="submit" $solid disabled={!kobo || isStarting}>
            {isStarting ? 'Starting…' : 'Continue to payment'}
          </PillButton>
          <small>Pay by card, bank transfer or USSD. Minimum ₦100.</small>
        </form>
      </Card>
    </>
  );
}
