import type { CSSProperties, SyntheticEvent } from 'react';
import { createButtonOnKeyDownForClickEventHandler } from '../keyboard/keys';
import { focusVisibleBoxShadowInset } from './focus_visible';
import styles from './radio.module.css';

interface RadioDotProps {
  /** Whether the dot is filled. */
  selected: boolean;
  /** The state for screen readers, if it differs from `selected`. */
  isChosen?: boolean;
  disabled?: boolean;
  onClick?: (event: SyntheticEvent) => void;
  /** In pixels. */
  diameterRadioBorder: number;
  style?: CSSProperties;
  ariaLabel?: string;
  dataTestId?: string;
  tabIndex?: number;
}

/** The dot of a radio button. Without `onClick`, it only shows the state of the element around it. */
export function RadioDot({
  selected,
  isChosen = selected,
  disabled = false,
  onClick,
  diameterRadioBorder,
  style,
  ariaLabel,
  dataTestId,
  tabIndex,
}: RadioDotProps) {
  const button = onClick && {
    role: 'radio',
    'aria-checked': isChosen,
    'aria-disabled': disabled,
    'aria-label': ariaLabel,
    onClick,
    onKeyDown: createButtonOnKeyDownForClickEventHandler(onClick),
  };
  return (
    <div
      {...button}
      className={`${styles.dot} ${focusVisibleBoxShadowInset}`}
      style={{ width: diameterRadioBorder, height: diameterRadioBorder, ...style }}
      data-checked={selected}
      data-disabled={disabled}
      data-testid={dataTestId}
      tabIndex={tabIndex}
    />
  );
}
