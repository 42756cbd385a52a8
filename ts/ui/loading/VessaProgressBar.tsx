import type { CSSProperties } from 'react';
import { SpacerMD, SpacerXL } from '../layout/Spacer';
import styles from './loading.module.css';

interface VessaProgressBarProps {
  /** In per cent. */
  progress: number;
  /** The first value, in per cent. The bar then moves to `progress`. */
  initialValue: number;
  width?: CSSProperties['width'];
  backgroundColor?: string;
  color?: string;
  margin?: CSSProperties['margin'];
  title?: string;
  subtitle?: string;
  showPercentage?: boolean;
}

export function VessaProgressBar({
  progress,
  initialValue,
  width = '100%',
  backgroundColor = 'var(--borders-color)',
  color = 'var(--primary-color)',
  margin,
  title,
  subtitle,
  showPercentage,
}: VessaProgressBarProps) {
  const steps = { '--progress': progress, '--initial-value': initialValue, backgroundColor: color };
  return (
    <div className={styles.progress} style={{ width, margin }}>
      {title && (
        <>
          <div className={styles.progressTitle}>{title}</div>
          <SpacerMD />
        </>
      )}
      {(subtitle || showPercentage) && (
        <>
          <div className={styles.progressLine}>
            <span>{subtitle}</span>
            {showPercentage && <span>{Math.floor(progress)}%</span>}
          </div>
          <SpacerXL />
        </>
      )}
      <div
        className={styles.track}
        style={{ width, backgroundColor }}
        role="progressbar"
        aria-label="Loading animation"
        aria-valuenow={Math.floor(progress)}
        data-testid="loading-animation"
      >
        <div className={styles.bar} style={steps as CSSProperties} />
      </div>
    </div>
  );
}
