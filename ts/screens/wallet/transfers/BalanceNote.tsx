import { formatNaira } from '../../../account/payments/amounts';
import type { NairaBalance } from '../../../account/payments/naira_config';
import styles from './transfers.module.css';

interface BalanceNoteProps {
  kobo: number;
  balance: NairaBalance | null;
}

export function BalanceNote({ kobo, balance }: BalanceNoteProps) {
  if (!balance || !isMoreThanBalance(kobo, balance)) return null;
  return (
    <small className={styles.error} role="status">
      Your balance is {formatNaira(balance.kobo)}
    </small>
  );
}

/**
 * Returns true if the amount is larger than the balance. Returns false if only a cached balance is known,
 * since money may have arrived in the meantime.
 */
export function isMoreThanBalance(kobo: number, balance: NairaBalance | null): boolean {
  return Boolean(balance?.live) && kobo > balance!.kobo;
}
