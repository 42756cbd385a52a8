import { formatNaira } from '../../../account/payments/amounts';
import type { NairaBalance } from '../../../account/payments/naira_config';
import styles from './transfers.module.css';

interface BalanceNoteProps {
  kobo: number;
  balance: NairaBalance | null;
}

export function BalanceNote({ kobo, balance }: BalanceNoteProps) {
  const problem = findBalanceProblem(kobo, balance);
  if (!problem) return null;
  return (
    <small className={styles.error} role="status">
      {problem}
    </small>
  );
}

/**
 * Returns an error text if the amount is larger than the balance. Returns undefined if only a cached balance is
 * known, since money may have arrived in the meantime.
 */
export function findBalanceProblem(kobo: number, balance: NairaBalance | null): string | undefined {
  return balance?.live && kobo > balance.kobo
    ? `Your balance is ${formatNaira(balance.kobo)}`
    : undefined;
}
