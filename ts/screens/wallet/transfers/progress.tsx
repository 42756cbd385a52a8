/*
 * Draws the two cards that follow the confirmation of a payment: one for the current step, one for
 * the outcome. Both keep no state; PaymentFlow passes in the texts and decides where `onDone`
 * leads.
 */
import { ZeltoIcon } from '../../../ui/icons/ZeltoIcon';
import { ELITE_AMBER_DEEP } from '../../../ui/kit/amber';
import { Card, IconChip, PillButton } from '../../../ui/kit/kit';
import { SignInButton } from '../SignInButton';
import styles from './transfers.module.css';

export function Working({ step }: { step: string }) {
  return (
    <Card className={styles.progress} role="status">
      <IconChip $size={72}>
        <span className={styles.turning}>
          <ZeltoIcon icon="syncAlt" size={36} />
        </span>
      </IconChip>
      <h3>{step}</h3>
      <p>Keep Zelto App open until this finishes.</p>
    </Card>
  );
}

export interface ResultProps {
  /**
   * False does not mean failed: together with `pending`, the outcome is still open.
   */
  ok: boolean;
  /** True if the money may still arrive. */
  pending?: boolean;
  needsSignIn?: boolean;
  title: string;
  detail: string;
  onDone: () => void;
}

export function Result({ ok, pending, needsSignIn, title, detail, onDone }: ResultProps) {
  // `ok` wins over `pending`. A pending payment shares the icon of a failure, but has its own tint
  // and the button text of a success.
  const tint = ok ? 'var(--zl-up)' : pending ? ELITE_AMBER_DEEP : 'var(--zl-down)';
  return (
    <Card className={styles.progress} role="status">
      <IconChip $size={72} $tint={tint}>
        <ZeltoIcon icon={ok ? 'check' : 'errorOutline'} size={38} />
      </IconChip>
      <h3>{title}</h3>
      <p>{detail}</p>
      {needsSignIn && <SignInButton />}
      <PillButton autoFocus onClick={onDone}>
        {ok || pending ? 'Done' : 'Back'}
      </PillButton>
    </Card>
  );
}
