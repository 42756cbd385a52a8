import type { CSSProperties } from 'react';
import styles from './loading.module.css';

interface VessaSpinnerProps {
  $loading: boolean;
  $width?: CSSProperties['width'];
  $height?: CSSProperties['height'];
  /** The colour of the dots. */
  $color?: string;
}

/** Four moving dots, for work of unknown length. */
export function VessaSpinner({
  $loading,
  $width = '80px',
  $height = '80px',
  $color = 'var(--primary-color)',
}: VessaSpinnerProps) {
  if (!$loading) return null;
  return (
    <div
      className={styles.dots}
      style={{ width: $width, height: $height, color: $color }}
      data-testid="loading-spinner"
    >
      <div />
      <div />
      <div />
      <div />
    </div>
  );
}
