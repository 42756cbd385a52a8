import type { CSSProperties, SyntheticEvent } from 'react';
import { createButtonOnKeyDownForClickEventHandler } from '../keyboard/keys';
import styles from './toggle.module.css';

interface VessaToggleProps {
  active: boolean;
  /**
   * Called when the user clicks. The caller then has to change `active`. Without this function, the toggle
   * only shows the state of the row around it.
   */
  onClick?: (event: SyntheticEvent) => void;
  ariaLabel?: string;
  dataTestId?: string;
  style?: CSSProperties;
}

export function VessaToggle({ active, onClick, ariaLabel, dataTestId, style }: VessaToggleProps) {
  const button = onClick && {
    role: 'switch',
    tabIndex: 0,
    'aria-checked': active,
    'aria-label': ariaLabel,
    onClick,
    onKeyDown: createButtonOnKeyDownForClickEventHandler(onClick),
  };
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
