import type { ReactNode } from 'react';
import styles from './kit.module.css';
import { Spinner } from './texts';

interface ButtonProps {
  label: string;
  onClick: () => void;
  isDisabled?: boolean;
}

export function PrimaryButton({
  label,
  onClick,
  isDisabled,
  isBusy,
}: ButtonProps & { isBusy?: boolean }) {
  return (
    <button
      type="button"
      className={styles.primary}
      disabled={isDisabled || isBusy}
      aria-busy={isBusy}
      onClick={onClick}
    >
      {isBusy && <Spinner size={18} color="#ffffff" />}
      {label}
    </button>
  );
}

export function PlainBtn({ label, onClick, isDisabled }: ButtonProps) {
  return (
    <button type="button" className={styles.plain} disabled={isDisabled} onClick={onClick}>
      {label}
    </button>
  );
}

/** A button that shares its row with other buttons. */
export function TintedBtn({ onClick, children }: { onClick: () => void; children: ReactNode }) {
  return (
    <button type="button" className={styles.tinted} onClick={onClick}>
      {children}
    </button>
  );
}
