import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { type NairaConfig, nairaConfig } from '../../../account/payments/naira_config';
import { fail, type NairaResult } from '../../../account/payments/naira_result';
import { isEnterKey } from '../../../ui/keyboard/key_predicates';
import { Card, PillButton } from '../../../ui/kit/kit';
import { finishBeforeClosing } from '../../../util/unfinished_work';
import { isNoticed } from '../use_on_leave';
import { onWalletViewChosenAgain } from '../wallet_state';
import { Confirm, type ConfirmProps } from './Confirm';
import { Result, type ResultProps, Working } from './progress';
import styles from './transfers.module.css';
import { removeUnsent, showUnsent } from './UnsentPayments';

type Phase =
  | { name: 'form' }
  /** `payment` is null while the receiver or the fee is being looked up. */
  | { name: 'confirm'; payment: Payment | null }
  | { name: 'working'; step: string }
  | { name: 'done'; result: Outcome };

export interface FlowProps {
  onFinished: () => void;
  /** Called when the user wants to make another payment of this kind. */
  onStartAnew: () => void;
}

interface PaymentFlowProps extends FlowProps {
  /** The fields of the form. */
  children: ReactNode;
  /** Null while a field is missing or invalid. */
  payment: Payment | null;
  /** Called when a payment has failed and the form is shown again. The form keeps the typed values. */
  onRefused?: () => void;
}

export interface Payment {
  /** The amount and the receiver, for the banner that says that the payment was not made. */
  name: string;
  confirmation: Pick<ConfirmProps, 'title' | 'rows' | 'action'>;
  /** Why the payment can't be made, for example because nobody owns the Zeltoline. */
  problem?: string;
  firstStep: string;
  /** Missing while the receiver or the fee is being looked up. */
  pay?: (config: NairaConfig, onStep: (step: string) => void) => Promise<NairaResult<unknown>>;
  success: { title: string; detail: string };
  /** The title of the card that shows the error. */
  failure: string;
}

/**
 * Shows the form, then the password, the progress and the result. Leaving the view resets it.
 *
 * The form can be submitted before the receiver and the fee are known. Otherwise Enter would do nothing, and the
 * password that the user types next would change the amount.
 */
export function PaymentFlow({
  children,
  payment,
  onFinished,
  onStartAnew,
  onRefused,
}: PaymentFlowProps) {
  const [phase, setPhase] = useState<Phase>({ name: 'form' });
  const view = useRef<HTMLDivElement>(null);
  const isPossible = payment !== null && !payment.problem;
  // Keep the payment as soon as it is complete. Later changes, for example of the balance, must not change what
  // the user confirms.
  if (phase.name === 'confirm' && !phase.payment && isPossible && payment.pay) {
    setPhase({ name: 'confirm', payment });
  }

  const hasFailed = phase.name === 'done' && isFailure(phase.result);
  const showFormAgain = () => {
    setPhase({ name: 'form' });
    onRefused?.();
  };
  const leaveResult = useEffectEvent(hasFailed ? showFormAgain : onStartAnew);
  useEffect(() => {
    if (phase.name === 'done') return onWalletViewChosenAgain(() => leaveResult());
  }, [phase.name]);

  const pay = async (confirmed: Payment) => {
    const showStep = (step: string) => setPhase({ name: 'working', step });
    showStep(confirmed.firstStep);
    // Otherwise the user might make the payment once more.
    removeUnsent(confirmed.name);
    const result = await carryOut(confirmed, showStep);
    setPhase({ name: 'done', result });
    if (isFailure(result) && !(await isNoticed(view))) showUnsent(confirmed.name, result.detail);
  };
  const showPhase = () => {
    if (phase.name === 'working') return <Working step={phase.step} />;
    if (phase.name === 'done') {
      return <Result {...phase.result} onDone={hasFailed ? showFormAgain : onFinished} />;
    }
    const confirmed = phase.name === 'confirm' ? (phase.payment ?? payment) : null;
    if (!confirmed) {
      const submit = () => setPhase({ name: 'confirm', payment: null });
      return (
        <Form isPossible={isPossible} onSubmit={submit}>
          {children}
        </Form>
      );
    }
    return (
      <Confirm
        {...confirmed.confirmation}
        problem={confirmed.problem}
        isIncomplete={!confirmed.pay}
        onBack={() => setPhase({ name: 'form' })}
        onConfirmed={() => void pay(confirmed)}
        onCancelled={reason => showUnsent(confirmed.name, reason)}
      />
    );
  };
  return <div ref={view}>{showPhase()}</div>;
}

interface FormProps {
  children: ReactNode;
  isPossible: boolean;
  onSubmit: () => void;
}

function Form({ children, isPossible, onSubmit }: FormProps) {
  return (
    <Card className={styles.card}>
      <form
        className={styles.form}
        tabIndex={-1}
        onKeyDown={event => {
          // Something is missing, but the user may already type the password. It must not change the amount.
          const { inputMode } = event.target as HTMLElement;
          const isFinal = inputMode === 'decimal' && isEnterKey(event);
          if (isFinal && !isPossible) event.currentTarget.focus();
        }}
        onSubmit={event => {
          event.preventDefault();
          if (isPossible) onSubmit();
        }}
      >
        {children}
        <PillButton type="submit" $solid disabled={!isPossible}>
          Continue
        </PillButton>
      </form>
    </Card>
  );
}

type Outcome = Omit<ResultProps, 'onDone'>;

/** Returns true if no money was moved and none will be. */
const isFailure = ({ ok, pending }: Outcome) => !ok && !pending;

async function carryOut(
  { pay, success, failure }: Payment,
  onStep: (step: string) => void,
): Promise<Outcome> {
  const config = await finishBeforeClosing(nairaConfig());
  const result =
    config && pay ? await pay(config, onStep) : fail("Naira payments aren't available right now.");
  if (result.ok) return { ok: true, ...success };
  const { pending, isRepeated, needsSignIn, error: detail } = result;
  const title = pending ? 'Still confirming' : isRepeated ? 'Not paid a second time' : failure;
  return { ok: false, pending, needsSignIn, title, detail };
}
