/*
 * Renders the cards of a payment's progress and outcome with fixed texts, so they can be looked at
 * without paying. The pending sample takes its detail from `PENDING`, so it shows the same wording
 * as the shared result does.
 */
import { PENDING } from '../../../account/payments/naira_result';
import { Samples } from '../../../ui/testing/samples';
import { Result, Working } from '../transfers/progress';

/**
 * Pressing the button of a sample changes nothing.
 */
const nothing = () => {};

/** The progress and the possible results of a payment. */
export default function Wallet() {
  return (
    <Samples title="Working, Result">
      <div style={{ width: 420, background: 'var(--zl-bg)' }} dir="ltr">
        <Working step="Waiting for confirmation…" />
        <Result ok title="₦1,234.56 sent" detail="To Zeltoline 09 123 456 789." onDone={nothing} />
        <Result
          ok={false}
          pending
          title="Still confirming"
          detail={PENDING.error}
          onDone={nothing}
        />
        <Result
          ok={false}
          title="Couldn't send"
          detail="Your balance is too low"
          onDone={nothing}
        />
      </div>
    </Samples>
  );
}
