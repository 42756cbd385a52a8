/*
 * Draws a label and a `RadioDot` as one radio button. The outer element has the role and the
 * handlers, and the dot gets no `onClick`, so a click on it bubbles up to the outer element. The
 * component doesn't store the choice: the caller has to change `active`.
 */
import type { CSSProperties, SyntheticEvent } from 'react';
import { createButtonOnKeyDownForClickEventHandler } from '../keyboard/keys';
import { focusVisibleBoxShadowInset } from './focus_visible';
import { RadioDot } from './RadioDot';
import styles from './radio.module.css';

interface VessaRadioProps {
  label?: string;
  value: string;
  active: boolean;
  onClick?: (value: string) => void;
  disabled?: boolean;
  /** The style of the inner element, which contains the label and the dot. */
  style?: CSSProperties;
  labelDataTestId?: string;
  inputDataTestId?: string;
  /**
   * The default of -1 keeps Tab from stopping here. A radio button that should be reached by Tab
   * needs 0, as in `VessaRadioGroup`.
   */
  tabIndex?: number;
  inputName?: string;
}

/** A radio button with a label. Without `onClick`, it only shows the state of the row around it. */
export function VessaRadio({
  label,
  value,
  active,
  onClick,
  disabled = false,
  style,
  labelDataTestId,
  inputDataTestId,
  tabIndex = -1,
}: VessaRadioProps) {
  const choose = (event: SyntheticEvent) => {
    // Without a choice to report, the event goes on to the row around it.
    if (disabled || !onClick) return;
    event.stopPropagation();
    onClick(value);
  };
  // Undefined without `onClick`, and spreading that adds no role, state or handlers.
  const button = onClick && {
    role: 'radio',
    'aria-checked': active,
    'aria-disabled': disabled,
    'aria-label': label,
    onClick: choose,
    onKeyDown: createButtonOnKeyDownForClickEventHandler(choose),
  };
  return (
    <div
      {...button}
      className={`${styles.radio} ${focusVisibleBoxShadowInset}`}
      data-disabled={disabled}
      tabIndex={tabIndex}
    >
      <div className={styles.row} style={style}>
        {label && (
          <span className={styles.label} data-testid={labelDataTestId}>
            {label}
          </span>
        )}
        <RadioDot
          selected={active}
          disabled={disabled}
          diameterRadioBorder={26}
          dataTestId={inputDataTestId}
          tabIndex={-1}
        />
      </div>
    </div>
  );
}
