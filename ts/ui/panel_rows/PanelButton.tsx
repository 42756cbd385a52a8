import type { CSSProperties, MouseEvent, ReactNode } from 'react';
import { focusVisibleBoxShadowInset } from '../buttons/focus_visible';
import { Localizer, type LocalizerProps } from '../text/Localizer';
import styles from './panel_rows.module.css';

export interface PanelButtonProps {
  onClick?: (event: MouseEvent<HTMLButtonElement>) => void;
  disabled?: boolean;
  children: ReactNode;
  dataTestId?: string;
  style?: CSSProperties;
  color?: string;
  className?: string;
  /** For rows that are a switch or a radio button. */
  choice?: { role: 'radio' | 'switch'; isChosen: boolean };
}

/** A row of a settings page or a list of options. */
export function PanelButton({
  onClick,
  disabled = false,
  children,
  dataTestId,
  style,
  color,
  className = '',
  choice,
}: PanelButtonProps) {
  return (
    <button
      type="button"
      {...(choice && { role: choice.role, 'aria-checked': choice.isChosen })}
      className={`${styles.row} ${focusVisibleBoxShadowInset} ${className}`}
      style={{ color: disabled ? undefined : color, ...style }}
      disabled={disabled}
      data-testid={dataTestId}
      onClick={onClick}
    >
      {children}
    </button>
  );
}

interface PanelButtonGroupProps {
  children: ReactNode;
  style?: CSSProperties;
  containerStyle?: CSSProperties;
  isSidePanel?: boolean;
  dataTestId?: string;
}

export function PanelButtonGroup({
  children,
  style,
  containerStyle,
  isSidePanel = false,
  dataTestId,
}: PanelButtonGroupProps) {
  return (
    <div
      className={styles.group}
      style={style}
      data-side-panel={isSidePanel}
      data-testid={dataTestId}
    >
      <div className={styles.groupRows} style={containerStyle}>
        {children}
      </div>
    </div>
  );
}

/** The line between two rows. Hidden after the last one. */
export function StyledPanelButtonSeparator() {
  return <div className={styles.separator} />;
}

interface PanelLabelWithDescriptionProps {
  title: LocalizerProps | string;
  description?: LocalizerProps;
  dataTestId?: string;
}

/** The title of a group of rows. */
export function PanelLabelWithDescription({
  title,
  description,
  dataTestId,
}: PanelLabelWithDescriptionProps) {
  return (
    <div className={styles.label}>
      <div className={styles.labelTitle} data-testid={dataTestId}>
        {typeof title === 'string' ? title : <Localizer {...title} />}
      </div>
      {description && (
        <div>
          <Localizer {...description} />
        </div>
      )}
    </div>
  );
}
