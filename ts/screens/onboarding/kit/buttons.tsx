/*
 * Renders the button styles of the onboarding as native buttons of type `button`, so a click never
 * submits a form. `PrimaryButton` and `PlainBtn` switch off by dropping their click handler and
 * setting `aria-disabled`; the native `disabled` would make them unfocusable.
 */
import type { ReactNode } from 'react';
import styles from './kit.module.css';
import { Spinner } from './texts';

interface ButtonProps {
  label: string;
  onClick: () => void;
  /** If true, clicks have no effect. The button keeps the focus. */
  isDisabled?: boolean;
}

export function PrimaryButton({
  label,
  onClick,
  isDisabled = false,
  isBusy = false,
}: ButtonProps & { isBusy?: boolean }) {
  // Busy counts as disabled, so a second click while the work runs can't call `onClick` again.
  const hasNoEffect = isDisabled || isBusy;
  return (
    <button
      type="button"
      className={styles.primary}
      aria-disabled={hasNoEffect}
      aria-busy={isBusy}
      onClick={hasNoEffect ? undefined : onClick}
    >
      {isBusy && <Spinner size={18} color="#ffffff" />}
      {label}
    </button>
  );
}

export function PlainBtn({ label, onClick, isDisabled }: ButtonProps) {
  return (
    <button
      type="button"
      className={styles.plain}
      aria-disabled={isDisabled}
      onClick={isDisabled ? undefined : onClick}
    >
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
