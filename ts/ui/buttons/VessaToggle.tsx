import type { CSSProperties, MouseEvent } from 'react';
import styles from './toggle.module.css';

interface VessaToggleProps {
  active: boolean;
  /** The caller flips `active`. */
  onClick?: (event: MouseEvent) => void;
  dataTestId?: string;
  style?: CSSProperties;
}

/** Keyboards reach the row around it. */
export function VessaToggle({ active, onClick, dataTestId, style }: VessaToggleProps) {
  const button = { role: 'button', 'aria-pressed': active, onClick };
  return (
    <div
      {...button}
      className={styles.track}
      style={style}
      data-active={active}
      data-disabled={!onClick}
      data-testid={dataTestId}
    >
      <div className={styles.knob} />
    </div>
  );
}
