import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { type NairaConfig, nairaConfig } from '../../../account/payments/naira_config';
import { fail, type NairaResult } from '../../../account/payments/naira_result';
import { sanitizeHtmlTags } from '../../../localization/locale_tools';
import { ToastUtils } from '../../../shared/notices';
import { Card, PillButton } from '../../../ui/kit/kit';
import { onWalletViewChosen } from '../wallet_state';
import { Confirm, type ConfirmProps } from './Confirm';
import { Result, type ResultProps, Working } from './progress';
import styles from './transfers.module.css';

type Phase =
  | { name: 'form' }
  | { name: 'confirm'; payment: Payment }
  | { name: 'working'; step: string }
  | { name: 'done'; result: Omit<ResultProps, 'onDone'> };

export interface FlowProps {
  onFinished: () => void;
  /** Called when the user wants to make another payment of this kind. */
  onStartAnew: () => void;
}

interface PaymentFlowProps extends FlowProps {
  /** The fields of the form. */
  children: ReactNode;
  /** Null while a field is missing, invalid or still being checked. */
  payment: Payment | null;
  /** Called when a payment has failed and the form is shown again. The form keeps the typed values. */
  onRefused?: () => void;
}

export interface Payment {
  confirmation: Pick<ConfirmProps, 'title' | 'rows' | 'action'>;
  firstStep: string;
  pay: (config: NairaConfig, onStep: (step: string) => void) => Promise<NairaResult<unknown>>;
  success: { title: string; detail: string };
  /** The title of the card that shows the error. */
  failure: string;
}

/** Shows the form, then the password, the progress and the result. Leaving the view resets it. */
export function PaymentFlow({
  children,
  payment,
  onFinished,
  onStartAnew,
  onRefused,
}: PaymentFlowProps) {
  const [phase, setPhase] = useState<Phase>({ name: 'form' });
  const progress = useRef<HTMLDivElement>(null);
  const hasFailed = phase.name === 'done' && !phase.result.ok && !phase.result.pending;
  const showForm = () => {
    setPhase({ name: 'form' });
    onRefused?.();
  };
  const leaveResult = useEffectEvent(hasFailed ? showForm : onStartAnew);
  useEffect(() => {
    if (phase.name === 'done') return onWalletViewChosen(() => leaveResult());
  }, [phase.name]);

  if (phase.name === 'working') return <Working ref={progress} step={phase.step} />;
  if (phase.name === 'done') {
    return <Result {...phase.result} onDone={hasFailed ? showForm : onFinished} />;
  }
  if (phase.name === 'confirm') {
    // Use the payment of the submitted form. The property `payment` becomes null if the balance falls while
    // the user types the password.
    const confirmed = phase.payment;
    return (
      <Confirm
        {...confirmed.confirmation}
        onBack={() => setPhase({ name: 'form' })}
        onConfirmed={async () => {
          const showStep = (step: string) => setPhase({ name: 'working', step });
          showStep(confirmed.firstStep);
          const result = await carryOut(confirmed, showStep);
          const isSeen = progress.current?.checkVisibility({ visibilityProperty: true });
          if (!isSeen && !result.ok && !result.pending) tellFailure(result);
          setPhase({ name: 'done', result });
        }}
      />
    );
  }
  return (
    <Card className={styles.card}>
      <form
        className={styles.form}
        onSubmit={event => {
          event.preventDefault();
          if (payment) setPhase({ name: 'confirm', payment });
        }}
      >
        {children}
        <PillButton type="submit" $solid disabled={!payment}>
          Continue
        </PillButton>
      </form>
    </Card>
  );
}

/** Reports a failed payment to a user who has left this view. The statement may not show it. */
function tellFailure({ title, detail }: Omit<ResultProps, 'onDone'>): void {
  ToastUtils.pushToastError('paymentFailed', sanitizeHtmlTags(`${title}: ${detail}`));
}

async function carryOut(
  { pay, success, failure }: Payment,
  onStep: (step: string) => void,
): Promise<Omit<ResultProps, 'onDone'>> {
  const config = await nairaConfig();
  const result = config
    ? await pay(config, onStep)
    : fail("Naira payments aren't available right now.");
  if (result.ok) return { ok: true, ...success };
  const { pending, needsSignIn, error: detail } = result;
  return { ok: false, pending, needsSignIn, title: pending ? 'Still confirming' : failure, detail };
}
