import { useEffect, useState } from 'react';
import {
  describeOpenPayment,
  listOpenPayments,
  type OpenPayment,
} from '../../../account/payments/open_payments';
import { waitForOpenPayments } from '../../../account/payments/resume_payments';
import { listen } from '../../../shared/events';
import { DURATION } from '../../../util/constants';
import { useIsSignedIn } from '../../common/hooks/use_zeltoline';

const PATIENCE = 5 * DURATION.MINUTES;

/** Lists payments that this computer has to finish, and tries to finish them while the list is shown. */
export function OpenPaymentsNote() {
  const payments = useOpenPayments();
  // Withdrawals have to be reported to the account service.
  const canFinish = useIsSignedIn() || payments.every(({ kind }) => kind !== 'withdrawal');
  if (payments.length === 0) return null;
  return (
    <div
      role="status"
      dir="ltr"
      style={{ color: 'var(--warning-color)', textAlign: 'center', overflowWrap: 'anywhere' }}
    >
      <p>
        These payments aren't finished.{' '}
        {canFinish ? 'Wait until this note is gone' : 'Sign in again under Privacy'}, or they may
        fail:
      </p>
      {payments.map((payment, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two payments may be the same
        <b key={index} style={{ display: 'block' }}>
          {describeOpenPayment(payment)}
        </b>
      ))}
    </div>
  );
}

function useOpenPayments(): OpenPayment[] {
  const [payments, setPayments] = useState(listOpenPayments);
  useEffect(() => {
    const update = () => setPayments(listOpenPayments());
    const stops = [listen('paymentsChanged', update), listen('paymentEnded', update)];
    void waitForOpenPayments(PATIENCE);
    return () => {
      for (const stop of stops) stop();
    };
  }, []);
  return payments;
}
