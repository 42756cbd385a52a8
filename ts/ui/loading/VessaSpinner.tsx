import type { CSSProperties } from 'react';
import styles from './loading.module.css';

interface VessaSpinnerProps {
  $loading: boolean;
  $width?: CSSProperties['width'];
  $height?: CSSProperties['height'];
  /** Of the dots. */
  $color?: string;
}

/** Four dots that seem to march on, for work without a known end. */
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
